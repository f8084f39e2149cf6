/*
 * Checks that metered pence are kept by charge name regardless of case, priced at the passenger's
 * rate, and then written into the job's charges.
 */
import { Charge, ChargeBasis, ChargeRounding } from '../../jobs/model/charge';
import { FareBreakdown } from './fare-breakdown';

const charge = (name: string, more: Partial<Charge>): Charge => ({
  chargeBasis: ChargeBasis.ENTERED_BY_DRIVER,
  name,
  driverRate: 1,
  passengerRate: 1,
  accountRate: 1,
  passengerRounding: { interval: 0.5, type: ChargeRounding.ROUND },
  ...more,
});

describe('FareBreakdown', () => {
  it('prices each fare at its rate', () => {
    const fare = new FareBreakdown();
    // The later rate covers all of Day's fare: 330 at 1.1 plus 20 at 2 is 403 pence.
    fare.add('Day', 110, 1);
    fare.add('DAY', 220, 1.1);
    fare.add('Night', 20, 2);
    expect(fare.currentFare).toBe(350);
    expect(fare.price.toNumber()).toBe(4.03);
  });

  // Lost has no charge left, so its 300 pence are converted to Night's rate: at 2 they add 150 to
  // Night's own 300, giving 4.5. A rate of 0 counts as 1 here, which avoids dividing by zero and
  // gives 6.
  it.each([
    [2, 4.5],
    [0, 6],
  ])(
    'gives each charge its fare; a lost one goes to the charge in use, here at rate %d',
    (passengerRate, fare) => {
      const breakdown = new FareBreakdown();
      breakdown.add('Lost', 300, 1);
      breakdown.add('Day', 250, 1);
      breakdown.add('Night', 300, 1);
      const charges = [
        charge('Tolls', {}),
        charge('DAY', { isInactiveFMCharge: true }),
        charge('Evening', { isInactiveFMCharge: true }),
        charge('Night', { isFareMeterCharge: true, passengerRate }),
      ];
      breakdown.writeTo(charges);
      // Writing again must replace the fares, not add to them, and must keep the original charge
      // basis.
      breakdown.writeTo(charges);
      const flat = { chargeBasis: ChargeBasis.FLAT_RATE, originalChargeBasis: ChargeBasis.ENTERED_BY_DRIVER };
      expect(charges).toMatchObject([
        { chargeBasis: ChargeBasis.ENTERED_BY_DRIVER },
        { ...flat, quantity: 2.5 },
        { ...flat, quantity: 0 },
        { ...flat, quantity: fare },
      ]);
      expect(charges.map((item) => !!item.passengerRounding)).toEqual([true, false, false, false]);
    },
  );
});
