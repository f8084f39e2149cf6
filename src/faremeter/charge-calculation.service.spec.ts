/*
 * Pins down how a job's charges become money, from a single charge and the order in which a total
 * is built to measured quantities, rows for the driver to fill in and the final distance. The
 * service is real, while the settings, position and logger are stubs. Calculating writes
 * quantities and results into the charges it is given, so the pricing tables work on copies of the
 * charges their cases share.
 */
import { TestBed } from '@angular/core/testing';

import { AppStateService } from '../app/state/app-state.service';
import { ActiveJob } from '../jobs/model/active-job';
import { Charge, ChargeBasis, ChargeParty, ChargeRounding } from '../jobs/model/charge';
import { LocationProvider } from '../location/location-provider';
import { LocationFix } from '../location/model/location-fix';
import { LoggingService } from '../logging/logging.service';
import { ChargeCalculationService } from './charge-calculation.service';

const { DRIVER, PASSENGER, ACCOUNT } = ChargeParty;

/**
 * Driver and passenger rates of 1 and an account rate of 0 let the formula's amount show unchanged
 * in the result, unless a case sets other rates.
 */
const charge = (chargeBasis: ChargeBasis, more: Partial<Charge> = {}): Charge => ({
  chargeBasis,
  driverRate: 1,
  passengerRate: 1,
  accountRate: 0,
  ...more,
});

describe('ChargeCalculationService', () => {
  const getCurrentPosition = vi.fn();
  const error = vi.fn();
  let service: ChargeCalculationService;

  beforeEach(() => {
    // The mock outlives each test, so old calls would spoil the count of reported errors.
    error.mockClear();
    // Without driver settings there is no country code, so formulas are read with a point for
    // decimals and a comma between fields, as they are written here.
    TestBed.configureTestingModule({
      providers: [
        { provide: AppStateService, useValue: { driverConfig: { value: null } } },
        { provide: LocationProvider, useValue: { getCurrentPosition } },
        { provide: LoggingService, useValue: { getLogger: () => ({ error }) } },
      ],
    });
    service = TestBed.inject(ChargeCalculationService);
  });

  describe('calculateCharge', () => {
    // For 12.5 minutes the formula gives 12.5 × 0.35 = 4.375. The passenger's rounding lifts that
    // to the next 0.05, 4.40, while the driver gets 4.375 × 0.8 = 3.50.
    const waiting = charge(ChargeBasis.DEVICE_WAITING_TIME, {
      formula: '0,0,0.35',
      driverRate: 0.8,
      passengerRounding: { interval: 0.05, type: ChargeRounding.CEILING },
    });

    // The metered fare ignores both the quantity passed in and its formula: the 9.6 already in the
    // charge is the amount. A flat rate instead overwrites its quantity with 1.
    it.each<[string, Charge, number, ChargeParty, Partial<Charge>]>([
      [
        'the passenger, by the passenger rounding',
        waiting,
        12.5,
        PASSENGER,
        { quantity: 12.5, paxResult: 4.4 },
      ],
      ['the driver, by the driver rate', waiting, 12.5, DRIVER, { quantity: 12.5, driverResult: 3.5 }],
      [
        'a flat rate, whatever the quantity',
        charge(ChargeBasis.FLAT_RATE, { accountRate: 7.5 }),
        3,
        ACCOUNT,
        { quantity: 1, accountResult: 7.5 },
      ],
      [
        'the metered fare',
        charge(ChargeBasis.FLAT_RATE, { isFareMeterCharge: true, quantity: 9.6, formula: '5' }),
        0,
        PASSENGER,
        { quantity: 9.6, paxResult: 9.6 },
      ],
      ['a basis that the app does not know', charge(5 as ChargeBasis), 3, PASSENGER, { paxResult: 0 }],
    ])('works out %s', (_, item, quantity, party, expected) => {
      const copy = { ...item };
      const result = service.calculateCharge(copy, quantity, party);
      expect(copy).toMatchObject(expected);
      // The returned amount must also be the one stored in the party's result field.
      expect(Object.values(expected)).toContain(result);
    });

    it('takes a missing rate for 0 and reports it', () => {
      // NaN stands in for the missing rate, since the check is for a finite number.
      expect(service.calculateCharge(charge(ChargeBasis.SURCHARGE, { driverRate: NaN }), 5, DRIVER)).toBe(0);
      expect(error).toHaveBeenCalledOnce();
    });
  });

  describe('calculateTotal', () => {
    // As a standard charge its 2.00 is summed apart: surcharges are not worked out on it, and a
    // voucher reaches it only with what the other charges could not cover.
    const booking = charge(ChargeBasis.FLAT_RATE, { isStdCharge: true, passengerRate: 2, driverRate: 1.5 });
    // At 2.35 miles this comes to 4.00 for the passenger and, at the rate of 0.8, 3.20 for the
    // driver.
    const mileage = charge(ChargeBasis.DEVICE_DISTANCE, {
      formula: '2.60,1,0/0.20,0.2,0/*',
      driverRate: 0.8,
    });
    const lateNight = charge(ChargeBasis.SURCHARGE, { formula: '0,0,0.1' });
    const voucher = charge(ChargeBasis.VOUCHER, { formula: '-5' });
    const cardFee = charge(ChargeBasis.CREDIT_CARD_SURCHARGE, { formula: '0,0,0.05', driverRate: 0 });
    const onAccount = charge(ChargeBasis.FLAT_RATE, { passengerRate: 0, accountRate: 10 });

    // The first case: mileage 4.00 and late night 0.40 make 4.40, the voucher takes 5.00, and the
    // missing 0.60 comes off the booking's 2.00, leaving 1.40. Nothing is left for the card fee to
    // work on. Without the voucher the fee is 5% of 4.40, so 2.00 + 4.40 + 0.22 = 6.62. The
    // driver's 5.10 is 1.50 + 3.20 + 0.40. Two late-night charges on 5.00 add 0.50 and then 0.55.
    // With 10.00 on account the surcharge is 10% of 14.00, and the passenger pays 4.00 + 1.40.
    it.each<[string, Charge[], ChargeParty, number]>([
      [
        'a voucher uses up a standard charge only after the others',
        [booking, mileage, lateNight, voucher, cardFee],
        PASSENGER,
        1.4,
      ],
      ['surcharges follow what stands before them', [booking, mileage, lateNight, cardFee], PASSENGER, 6.62],
      [
        'a voucher takes nothing from the driver',
        [booking, mileage, lateNight, voucher, cardFee],
        DRIVER,
        5.1,
      ],
      ['a voucher larger than everything leaves nothing to pay', [booking, voucher], PASSENGER, 0],
      [
        'a surcharge includes the one before it',
        [charge(ChargeBasis.FLAT_RATE), mileage, lateNight, lateNight],
        PASSENGER,
        6.05,
      ],
      ['a surcharge counts what the account pays', [onAccount, mileage, lateNight], PASSENGER, 5.4],
      ['the account pays its own', [onAccount, mileage, lateNight], ACCOUNT, 10],
    ])('%s', (_, charges, party, total) => {
      // Copied one by one, so that a charge listed twice holds two separate results and no case
      // sees what another has written.
      const copies = charges.map((item) => ({ ...item }));
      expect(service.calculateTotal(copies, [{ id: 1, amount: 2.35 }], party)).toBe(total);
    });

    it('takes the first quantity of a charge, unless it is 0', () => {
      // The booking is made an ordinary charge here, because a surcharge does not count standard
      // ones.
      const charges = [{ ...booking, isStdCharge: false }, { ...lateNight }];
      const total = (...amounts: number[]) =>
        service.calculateTotal(
          charges,
          amounts.map((amount) => ({ id: 1, amount })),
          PASSENGER,
        );
      // The surcharge takes the 10 and adds 1.00 to the booking's 2.00. With 0 in first place it
      // falls back to the sum before it, 2.00, and adds 0.20; the 20 behind is not looked at.
      expect(total(10, 20)).toBe(3);
      expect(total(0, 20)).toBe(2.2);
    });

    it('is 0 for a job without charges', () => {
      expect(service.calculateTotal(undefined, [], PASSENGER)).toBe(0);
    });
  });

  it('measures distances, waiting times and metered fares, where nothing is given', () => {
    const charges = [
      charge(ChargeBasis.DEVICE_DISTANCE),
      charge(ChargeBasis.DEVICE_DISTANCE, { isInactiveFMCharge: true }),
      charge(ChargeBasis.DEVICE_WAITING_TIME),
      charge(ChargeBasis.FLAT_RATE, { isFareMeterCharge: true, quantity: 9.6 }),
      charge(ChargeBasis.ENTERED_BY_DRIVER),
    ];
    const given = [{ id: 4, amount: 3 }];
    // 3200 m are 1.988 miles, cut down to 1.9, whereas the minutes are rounded to 2.35. The
    // inactive distance charge at index 1 gets no entry, and the driver's own at index 4 has just
    // the given one. Given entries stand first because a total uses the first match for an index.
    expect(service.getChargeQuantities(charges, given, 3200, 2.345)).toEqual([
      ...given,
      { id: 0, amount: 1.9 },
      { id: 2, amount: 2.35 },
      { id: 3, amount: 9.6 },
    ]);
  });

  it('keeps what the driver has entered when the charges change', () => {
    const tolls = charge(ChargeBasis.ENTERED_BY_DRIVER, { name: 'Tolls', units: '£' });
    // The match is by name, regardless of case, and not by id: the row moves from 0 to 1 and keeps
    // its 4.
    const previous = [{ id: 0, description: 'TOLLS', units: '£', amount: 4 }];
    expect(service.getVariableCharges([charge(ChargeBasis.FLAT_RATE), tolls], previous)).toEqual([
      { id: 1, description: 'Tolls', units: '£', amount: 4 },
    ]);
  });

  it('has the whole journey entered as one, with what stood on the meter on both of its tariffs', () => {
    const charges = [
      charge(ChargeBasis.ENTERED_BY_DRIVER, { name: 'Day', isInactiveFMCharge: true, quantity: 3.2 }),
      charge(ChargeBasis.ENTERED_BY_DRIVER, { name: 'Night', isFareMeterCharge: true, quantity: 0.1 }),
    ];
    // The inactive tariff gets no row but its 3.2 is added to the 0.1. The sum is made in
    // decimals; plain numbers would give 3.3000000000000003.
    expect(service.getVariableCharges(charges)).toMatchObject([{ description: 'Night', amount: 3.3 }]);
  });

  it('adds the way since the last counted position', async () => {
    const job = ActiveJob.init({
      distance: 500,
      lastPosition: { latitude: 52, longitude: 0 } as LocationFix,
    });
    // A thousandth of a degree of latitude is about 111 m, which is added to the 500 already
    // counted.
    getCurrentPosition.mockResolvedValueOnce({ latitude: 52.001, longitude: 0 });
    expect(await service.calculateFinalDistance(job)).toBe(611);
    // Without a position the counted distance stands as it is.
    getCurrentPosition.mockResolvedValueOnce(null);
    expect(await service.calculateFinalDistance(job)).toBe(500);
  });

  it('prices the charges of the driver notes on a copy', () => {
    const job = ActiveJob.init({ charges: [charge(ChargeBasis.DEVICE_DISTANCE, { formula: '2.60,1,0' })] });
    // Nothing has been driven yet, so the quantity is 0, and the formula's first step is charged
    // all the same.
    expect(service.getCalculatedJobChargesForDriverNotes(job).charges?.[0].paxResult).toBe(2.6);
    expect(job.charges?.[0]).not.toHaveProperty('paxResult');
  });
});
