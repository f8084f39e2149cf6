/*
 * Feeds charge texts to the parser and compares the records it makes. Fields are told apart by
 * position alone, so the order within a text is what these rows pin down.
 */
import { Charge, ChargeBasis, ChargeParser, ChargeRounding } from './charge';

describe('ChargeParser', () => {
  const noRates = { driverRate: 0, passengerRate: 0, accountRate: 0 };

  // The last row tries a rounding without a letter, one with an unknown letter and one with a
  // malformed number; the padded " 2 " still reads as 2.
  it.each<[string, string, Charge]>([
    [
      'every field',
      '9¦Night¦0.8¦1¦£¦0.5C¦.1R¦2.60,1,0¦1.2¦1F',
      {
        chargeBasis: ChargeBasis.SURCHARGE,
        name: 'Night',
        driverRate: 0.8,
        passengerRate: 1,
        units: '£',
        driverRounding: { interval: 0.5, type: ChargeRounding.CEILING },
        passengerRounding: { interval: 0.1, type: ChargeRounding.ROUND },
        formula: '2.60,1,0',
        accountRate: 1.2,
        accountRounding: { interval: 1, type: ChargeRounding.FLOOR },
      },
    ],
    [
      'no more than a name',
      '1¦Tolls',
      { chargeBasis: ChargeBasis.ENTERED_BY_DRIVER, name: 'Tolls', ...noRates },
    ],
    ['no basis', '¦Fare', { chargeBasis: ChargeBasis.FLAT_RATE, name: 'Fare', ...noRates }],
    [
      'roundings that are none',
      '0¦Fare¦ 2 ¦0¦¦0.5¦0.5X¦¦0¦1.2.3C',
      { chargeBasis: ChargeBasis.FLAT_RATE, name: 'Fare', ...noRates, driverRate: 2 },
    ],
  ])('reads a charge with %s', (_, text, charge) => {
    // `toStrictEqual` also fails on keys that are present but undefined, so unreadable fields must
    // be left out altogether.
    expect(ChargeParser.init(text)).toStrictEqual([charge]);
  });

  it('skips what is no charge and marks the standard ones', () => {
    const charges = ChargeParser.init(['0¦Fare', null, '', '1¦Tolls'], true);
    expect(charges.map(({ name, isStdCharge }) => [name, isStdCharge])).toEqual([
      ['Fare', true],
      ['Tolls', true],
    ]);
  });
});
