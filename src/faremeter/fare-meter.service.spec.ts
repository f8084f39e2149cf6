import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import { ModalController } from '../app/alerts/modal-controller';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { ActiveJob, JobProgression, JobRecord, StopOrder } from '../jobs/model/active-job';
import { Charge, ChargeBasis } from '../jobs/model/charge';
import { LocationProvider } from '../location/location-provider';
import { Platform } from '../platform/platform';
import { FareMeterService } from './fare-meter.service';
import { JobFareMeter } from './job-fare-meter';
import { FareMeterRunState } from './model/fare-meter-reading';
import { TariffPickerService } from './tariff-picker.service';

const { IDLE, RUNNING, STOPPED } = FareMeterRunState;

const charge = (name: string, more: Partial<Charge> = {}): Charge => ({
  chargeBasis: ChargeBasis.ENTERED_BY_DRIVER,
  name,
  units: '£',
  driverRate: 1,
  passengerRate: 1,
  accountRate: 0,
  ...more,
});

/** £3.00 for the first 1000 m or 120 s, then 20 p for each 200 m or 30 s. */
const day = { defaultTariff: 'Day¦300/1000/120/1;20/200/30/5' };
const night = { defaultTariff: 'Night¦400/1000/120/1;50/200/30/5' };
/** While waiting, 10 p for each minute; else only distance counts. */
const patient = {
  defaultTariff: 'Patient¦300/1000/120/1;20/200/30/5/@',
  waitingTimeTariff: 'Patient¦10/60/1',
};

describe('FareMeterService', () => {
  const platform = { isIos: false };
  let inBackground: BehaviorSubject<boolean | null>;
  let config: DriverConfig;
  /** What the driver may choose, while the tariff picker is open. */
  let offered: readonly string[] | undefined;
  let closePicker: (name?: string) => void;

  const store = () => TestBed.inject(DeviceStoreService);
  const meter = () => TestBed.inject(FareMeterService);
  const price = () => meter().reading.value.price;
  const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
  const choose = async (name?: string) => {
    closePicker(name);
    await wait(0);
  };
  const activeJob = () => store().activeJob.value as ActiveJob;
  const driveTo = (distance: number) => store().updateActiveJob(activeJob(), { distance });

  const configure = (settings: object = {}) => {
    const message = Object.assign(new WsMsg.Config(), {
      fareMeterIsEnabled: true,
      countryCode: 'GBR',
      ...settings,
    });
    config = DriverConfig.init(message);
    TestBed.inject(AppStateService).setSession({ driverConfig: config });
  };

  /** The passenger has just got in. */
  const takeOn = (record: JobRecord = {}, isSelectingTariff = false) => {
    const job = ActiveJob.init({
      id: 7,
      jobProgression: JobProgression.POB,
      currentDestinationIndex: 1,
      stops: [
        { order: StopOrder.PICKUP, movementOrdinal: 0 },
        { order: StopOrder.DROPOFF, movementOrdinal: 0 },
      ],
      movements: [{ needsTicketNum: false, isCourier: false, isPaxReg: false }],
      fmTariffs: [day],
      charges: [charge('Day')],
      ...record,
    });
    job.setFMSettings(config, isSelectingTariff);
    const { jobProgression, currentDestinationIndex } = job;
    store().setActiveJob(
      job.withChanges({ jobProgression: JobProgression.ARRIVED, currentDestinationIndex: 0 }),
    );
    store().updateActiveJob(job, { jobProgression, currentDestinationIndex });
    return job;
  };
  const start = (record?: JobRecord) => {
    // Before there is a passenger, as in the app.
    meter();
    meter().start(takeOn(record));
  };

  beforeEach(() => {
    vi.useFakeTimers({ now: 1_700_000_000_000 });
    vi.spyOn(console, 'debug').mockReturnValue();
    platform.isIos = false;
    inBackground = new BehaviorSubject<boolean | null>(null);
    const create = ({ componentProps }: { componentProps: { names: readonly string[] } }) => {
      offered = componentProps.names;
      const closed = new Promise((resolve) => {
        closePicker = (data) => {
          offered = undefined;
          resolve({ data });
        };
      });
      return Promise.resolve({
        present: () => Promise.resolve(),
        dismiss: () => closePicker(),
        onDidDismiss: () => closed,
      });
    };
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: Platform, useValue: platform },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: LocationProvider, useValue: {} },
        { provide: ModalController, useValue: { create } },
      ],
    });
    configure();
  });

  afterEach(() => vi.useRealTimers());

  it('counts second by second, and tells only of what is new', async () => {
    const readings = vi.fn();
    meter().reading.subscribe(readings);
    start();
    expect(price()).toBe(3);
    await wait(120);
    expect(readings).toHaveBeenCalledTimes(2);
    await wait(1);
    expect(price()).toBe(3.2);
    // A position after a tunnel: five steps of 200 m.
    driveTo(1200);
    await wait(1);
    expect(price()).toBe(4.2);
    expect(readings).toHaveBeenCalledTimes(4);
  });

  it('adds what else the passenger pays, as it is at the start and after each change of the job', async () => {
    const booking = charge('Booking', { chargeBasis: ChargeBasis.FLAT_RATE, passengerRate: 2.5 });
    start({ charges: [charge('Day'), booking] });
    expect(price()).toBe(5.5);
    const changed = takeOn({
      charges: [charge('Day', { passengerRate: 1.1 }), booking, { ...booking, name: 'Dog' }],
    });
    meter().restart(changed);
    expect(price()).toBe(8.3);
    expect(activeJob().charges?.map(({ paxResult }) => paxResult)).toEqual([undefined, undefined, undefined]);
  });

  it('charges nothing for an hour by which somebody puts the clock forward, or back', async () => {
    start();
    await wait(121);
    for (const hours of [1, -2]) {
      vi.setSystemTime(Date.now() + hours * 3_600_000);
      await wait(2);
      expect(price()).toBe(3.2);
    }
    await wait(30);
    expect(price()).toBe(3.4);
  });

  it('charges for no sleep of the phone from before a wait, or from a pause, that a position bears out later', async () => {
    configure({ fareMeterFreezeWhenStopped: 'Y' });
    const appState = TestBed.inject(AppStateService);
    const locate = () => TestBed.inject(SteadyClock).bearOut(Date.now() - 100);
    const sleep = () => {
      appState.setDriverStatus({ inBackground: true });
      vi.setSystemTime(Date.now() + 600_000);
      appState.setDriverStatus({ inBackground: false });
    };
    start({ fmTariffs: [patient], charges: [charge('Patient')] });
    locate();
    sleep();
    meter().enterIntoWaitingMode();
    locate();
    await wait(1);
    expect(price()).toBe(3.1);

    meter().onFreeze();
    sleep();
    meter().onUnFreeze();
    locate();
    await wait(1);
    expect(price()).toBe(3.1);
  });

  it('reckons no surcharge on a tariff that is not in use', () => {
    const byDistance = { chargeBasis: ChargeBasis.DEVICE_DISTANCE, formula: '4.20,1,0' };
    const surcharge = charge('Evening', { chargeBasis: ChargeBasis.SURCHARGE, formula: '0,0,0.1' });
    const charges = [charge('Day', byDistance), charge('Night', byDistance), surcharge];
    const selectedTariff = day;
    const record = { fmTariffs: [day, night], charges, selectedTariff, canFareMeterTariffChangeMidJob: true };
    meter();
    meter().start(takeOn(record, true));
    expect(price()).toBe(3);
  });

  it.each<[string, JobRecord]>([
    ['without a tariff', { fmTariffs: [] }],
    ['on a tariff without bands', { fmTariffs: [{ defaultTariff: 'Day¦;' }] }],
  ])('leaves a job %s alone', (_, record) => {
    start(record);
    expect(meter().runState).toBe(IDLE);
  });

  describe('at the payment', () => {
    const pay = async () => {
      meter().onStop();
      await wait(600);
      const bill = activeJob().copy();
      meter().retrieveFare(bill);
      return bill.fareMeterCharge;
    };

    it.each([
      ['charges nothing until the driver comes back, and then goes on', 'Y', 3],
      ['keeps counting where it may not freeze', 'N', 7],
    ])('%s', async (_, fareMeterFreezeWhenStopped, later) => {
      configure({ fareMeterFreezeWhenStopped });
      start();
      await wait(100);
      expect(await pay()).toMatchObject({ quantity: 3, chargeBasis: ChargeBasis.FLAT_RATE });
      expect(meter().runState).toBe(STOPPED);

      meter().onStart();
      expect(meter().reading.value).toMatchObject({ runState: RUNNING, isFrozen: false, price: later });
      await wait(21);
      expect(price()).toBeCloseTo(later + 0.2);
    });

    it('has charged the last metres too', async () => {
      start();
      driveTo(1100);
      expect(await pay()).toMatchObject({ quantity: 3.2 });
    });

    it('stays frozen when the driver had frozen it before', async () => {
      configure({ fareMeterFreezeWhenStopped: 'Y' });
      start();
      meter().onFreeze();
      await pay();
      meter().onStart();
      await wait(600);
      expect(meter().reading.value).toMatchObject({ isFrozen: true, price: 3 });
    });

    it('does not come back once the job has ended', async () => {
      start();
      await pay();
      TestBed.inject(JobFareMeter).end();
      meter().onStart();
      await wait(200);
      expect(meter().reading.value).toMatchObject({ runState: IDLE, price: 0 });
    });
  });

  it('counts only time while the driver waits, until the car is on its way again', async () => {
    start({ fmTariffs: [patient], charges: [charge('Patient')] });
    await wait(600);
    expect(price()).toBe(3);
    meter().enterIntoWaitingMode();
    await wait(61);
    expect(meter().reading.value).toMatchObject({ isInWaitingMode: true, price: 3.2 });
    driveTo(51);
    await wait(600);
    expect(meter().reading.value).toMatchObject({ isInWaitingMode: false, price: 3.2 });
  });

  it.each([
    ['goes through the time that an iPhone gave to another app, second by second', false],
    ['does so too for a journey that began while the driver looked at the other app', true],
  ])('%s', async (_, isHiddenFirst) => {
    platform.isIos = true;
    const distanceAt = async (second: number, distance: number) => {
      await wait(second - (Date.now() - begin) / 1000);
      driveTo(distance);
    };
    inBackground.next(isHiddenFirst);
    start();
    const begin = Date.now();
    if (!isHiddenFirst) {
      inBackground.next(true);
    }
    await distanceAt(30, 950);
    await distanceAt(60, 1250);
    await wait(30);
    expect(price()).toBe(3);
    inBackground.next(false);
    // 1000 m and 1200 m are passed at 60 s; the next 30 s begin then.
    expect(price()).toBe(3.4);
    await wait(2);
    expect(price()).toBe(3.6);
  });

  it.each([
    ['on the way', JobProgression.POB],
    ['at a further stop', JobProgression.ARRIVED],
  ])(
    'asks for the fare after a restart of the app %s, and starts no meter later',
    async (_, jobProgression) => {
      const job = takeOn({ jobProgression });
      expect(meter().reading.value).toMatchObject({ runState: IDLE, isInterrupted: true });
      TestBed.inject(JobFareMeter).start(job);
      expect(meter().runState).toBe(IDLE);
      TestBed.inject(JobFareMeter).end();
      start();
      expect(meter().reading.value).toMatchObject({ runState: RUNNING, isInterrupted: false });
      await wait(0);
    },
  );

  it('begins anew with the next job, whatever has become of the last one', async () => {
    start();
    await wait(300);
    const next = takeOn({ id: 8 });
    expect(meter().reading.value).toMatchObject({ runState: IDLE, price: 0, isInterrupted: false });
    meter().start(next);
    expect(price()).toBe(3);
  });

  it.each([
    ['is on the way', () => start()],
    ['was on the way as the app was restarted', () => takeOn()],
  ])('shows nobody else the fare of a job that %s, and has its own driver enter it', (_, begin) => {
    store().claimActiveJob([5, 101]);
    begin();
    meter();
    store().claimActiveJob([5, 102]);
    expect(meter().reading.value).toMatchObject({ runState: IDLE, price: 0, isInterrupted: false });
    store().claimActiveJob([5, 101]);
    expect(meter().reading.value).toMatchObject({ runState: IDLE, isInterrupted: true });
  });

  describe('with several tariffs', () => {
    const jobs = () => TestBed.inject(JobFareMeter);
    const metered = () => activeJob().fareMeterCharge?.name;
    /** As the step to "passenger on board" does, at each stop. */
    const board = async () => {
      jobs().showTariffPicker(activeJob().availableFMTariffs ?? [], () => jobs().start(activeJob()));
      await wait(0);
    };
    const tapChangeTariff = async () => {
      void TestBed.inject(TariffPickerService).onManuallySelectTariff();
      await wait(0);
    };
    const begin = async (record: JobRecord = {}) => {
      jobs();
      const charges = [charge('Day'), charge('Night'), charge('Tolls')];
      takeOn({ fmTariffs: [day, night], charges, canFareMeterTariffChangeMidJob: true, ...record }, true);
      await board();
    };

    it('runs on the one that the driver chooses', async () => {
      await begin();
      expect(offered).toEqual(['Day', 'Night']);
      await choose('Night');
      expect(meter().reading.value).toMatchObject({ currChargeName: 'Night', price: 4 });
    });

    it.each([
      ['at a later stop, before the first step', board, 60, 'Night', 4],
      ['at a later stop, after it', board, 121, 'Night', 3.2],
      ['by the button, before the first step', tapChangeTariff, 60, 'Night', 4],
      ['by the button, after it', tapChangeTariff, 121, 'Night', 3.2],
      ['to the same one', board, 121, 'Day', 3.2],
    ])('lets the driver change %s', async (_, ask, seconds, name, fare) => {
      await begin();
      await choose('Day');
      await wait(seconds);
      await ask();
      await choose(name);
      expect([metered(), price()]).toEqual([name, fare]);
    });

    it('stays as it is when the driver leaves the choice, or the fleet has no charge for it', async () => {
      await begin({ charges: [charge('Day'), charge('Night', { units: 'dogs' })] });
      await choose('Day');
      for (const name of [undefined, 'Night']) {
        await tapChangeTariff();
        await choose(name);
        expect([metered(), price()]).toEqual(['Day', 3]);
      }
    });

    it('asks only once where the tariff cannot change on the way', async () => {
      await begin({ canFareMeterTariffChangeMidJob: false });
      await choose('Day');
      await board();
      await tapChangeTariff();
      expect(offered).toBeUndefined();
    });

    it('asks for the fare when the app was restarted before the driver had chosen', () => {
      takeOn({ fmTariffs: [day, night], charges: [charge('Day'), charge('Night')] }, true);
      expect(meter().reading.value.isInterrupted).toBe(true);
    });

    it('takes the question back when the job ends', async () => {
      await begin();
      store().clearActiveJob();
      await wait(0);
      expect(offered).toBeUndefined();
    });
  });
});
