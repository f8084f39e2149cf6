import { DriverConfig } from '../../dispatch/model/driver-config';
import { ActiveJob, FareMeterTariff, JobRecord } from './active-job';
import { Charge, ChargeBasis } from './charge';

const config = {
  countryCode: 'GBR',
  hasSimpleTaximeter: false,
  fareMeterConfig: { fareMeterEnabled: true },
} as DriverConfig;

const day: FareMeterTariff = { defaultTariff: 'Day¦ 300/1000/120/1 ', waitingTimeTariff: 'day¦ 30/60/1 ' };
const night: FareMeterTariff = { defaultTariff: 'Night¦400/1000/120/1', waitingTimeTariff: 'Day¦30/60/1' };

const entered = (name: string, more: Partial<Charge> = {}): Charge => ({
  chargeBasis: ChargeBasis.ENTERED_BY_DRIVER,
  units: '£',
  name,
  driverRate: 1,
  passengerRate: 1,
  accountRate: 1,
  ...more,
});

const jobWith = (more: JobRecord = {}) =>
  ActiveJob.init({
    movements: [{ movementJobId: 7, needsTicketNum: false, isCourier: false, isPaxReg: false }],
    fmTariffs: [day, night],
    charges: [entered('DAY'), entered('Night'), entered('Tolls')],
    ...more,
  });

const names = (job: ActiveJob, mark?: keyof Charge) =>
  job.charges?.filter((charge) => !mark || charge[mark]).map(({ name }) => name);

describe('a metered job', () => {
  it('runs on the first tariff that one of its charges is named like', () => {
    const job = jobWith({ selectedTariff: night });
    job.setFMSettings(config);
    expect(names(job, 'isFareMeterCharge')).toEqual(['DAY']);
    expect(job).toMatchObject({
      availableFMTariffs: [],
      selectedTariff: null,
      fareMeterTariffDefinition: { defaultTariff: '300/1000/120/1', waitingTimeTariff: '30/60/1' },
    });
  });

  it('leaves the first choice to the driver, and then keeps to it', () => {
    const job = jobWith();
    job.setFMSettings(config, true);
    expect(names(job, 'isFareMeterCharge')).toEqual([]);
    expect(job.availableFMTariffs).toMatchObject([
      { defaultTariff: day.defaultTariff, waitingTimeTariff: day.waitingTimeTariff },
      { defaultTariff: night.defaultTariff, waitingTimeTariff: null },
    ]);

    const updated = jobWith({ selectedTariff: job.availableFMTariffs?.[1] });
    updated.setFMSettings(config, true);
    expect(names(updated)).toEqual(['Night', 'Tolls']);
    expect(updated.fareMeterTariffDefinition).toEqual({
      defaultTariff: '400/1000/120/1',
      waitingTimeTariff: null,
    });
    expect(updated.selectedTariff?.defaultTariff).toBe(night.defaultTariff);
  });

  it('keeps the charges of the other tariffs while the tariff can change', () => {
    const job = jobWith({ selectedTariff: night, canFareMeterTariffChangeMidJob: true });
    job.setFMSettings(config, true);
    expect(names(job)).toEqual(['DAY', 'Night', 'Tolls']);
    expect(names(job, 'isInactiveFMCharge')).toEqual(['DAY']);
  });

  it('has the passenger pay what the meter read on an earlier tariff, whatever a mile would have cost', () => {
    const byDistance = { chargeBasis: ChargeBasis.DEVICE_DISTANCE, passengerRate: 2, driverRate: 1 };
    const charges = [entered('Day', byDistance), entered('Night')];
    const job = jobWith({ charges, selectedTariff: night, canFareMeterTariffChangeMidJob: true });
    job.setFMSettings(config, true);
    expect(job.charges?.[0]).toMatchObject({ isInactiveFMCharge: true, passengerRate: 1, driverRate: 0.5 });
  });

  it.each([false, true])(
    'has the meter out once the office has fixed the price, by choice: %s',
    (isSelecting) => {
      const choice = { selectedTariff: day, canFareMeterTariffChangeMidJob: isSelecting };
      const before = jobWith(choice);
      before.setFMSettings(config, isSelecting);
      const fixed = entered('Day', { chargeBasis: ChargeBasis.FLAT_RATE, passengerRate: 12 });
      const job = jobWith({ ...choice, charges: [fixed, entered('Night')] });
      job.keepFMSettings(before, '£');
      expect(job.fareMeterCharge).toBeUndefined();
      expect(names(job, 'isInactiveFMCharge')).toEqual([]);
    },
  );

  it.each<[string, JobRecord, Partial<DriverConfig>]>([
    ['a shared job', { isSharedJob: true }, {}],
    ['a job without a movement', { movements: [] }, {}],
    ['a vehicle with its own meter', {}, { hasSimpleTaximeter: true }],
    [
      'a fleet without meters',
      {},
      { fareMeterConfig: { ...config.fareMeterConfig, fareMeterEnabled: false } },
    ],
  ])('has no meter for %s', (_, record, settings) => {
    const job = jobWith({ availableFMTariffs: [day], selectedTariff: day, ...record });
    job.setFMSettings({ ...config, ...settings }, true);
    expect(job).toMatchObject({ availableFMTariffs: [], selectedTariff: null });
    expect(names(job, 'isFareMeterCharge') ?? []).toEqual([]);
  });

  it.each<[string, Partial<Charge>, Partial<Charge> | null]>([
    ['entered in another currency', { units: '€' }, null],
    ['that ran it before', { units: '€', isValidFMCharge: true }, { units: '€' }],
    ['for a distance without a price', { chargeBasis: ChargeBasis.DEVICE_DISTANCE, passengerRate: 0 }, null],
    [
      'for a distance at a rate',
      { chargeBasis: ChargeBasis.DEVICE_DISTANCE, driverRate: 1, passengerRate: 2, accountRate: 3 },
      { chargeBasis: ChargeBasis.ENTERED_BY_DRIVER, driverRate: 0.5, passengerRate: 1, accountRate: 1.5 },
    ],
    [
      'for a distance by a formula',
      { chargeBasis: ChargeBasis.DEVICE_DISTANCE, formula: '1,1,0', passengerRate: 2 },
      { chargeBasis: ChargeBasis.ENTERED_BY_DRIVER, formula: '', passengerRate: 2 },
    ],
  ])('runs the meter on a charge %s or not at all', (_, charge, expected) => {
    const job = jobWith({ charges: [entered('Day', charge)] });
    expect(job.findFirstValidTariffForFareMeter('£')).toBe(expected !== null);
    expect(job.charges).toMatchObject([expected ? { ...expected, isFareMeterCharge: true } : charge]);
  });

  it('does not change a charge that the meter runs already', () => {
    const job = jobWith();
    job.markChargeForFareMeter(day, '£');
    expect(job.markChargeForFareMeter(night, '£')).toBe(true);
    expect(names(job, 'isFareMeterCharge')).toEqual(['DAY']);
  });
});
