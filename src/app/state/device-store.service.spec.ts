import { TestBed } from '@angular/core/testing';

import { ActiveJob } from '../../jobs/model/active-job';
import {
  JobMovement,
  JobProgression,
  JobRecord,
  PaymentMethod,
  StopOrder,
} from '../../jobs/model/job-record';
import { AppInfo } from '../../platform/app-info';
import { KeyValueStorage } from '../../platform/key-value-storage';
import { Platform } from '../../platform/platform';
import { SecureStorage } from '../../platform/secure-storage';
import { firstValue } from '../../ui/streams';
import { defaultDevicePreferences } from './device-preferences';
import { DeviceStoreService } from './device-store.service';

const CARD_NUMBER = '4929000000006';

const jobRecord = (): JobRecord => ({
  id: 4711,
  time: new Date('2026-03-01T08:00:00Z'),
  jobProgression: JobProgression.ARRIVED,
  paymentMethod: PaymentMethod.CARD,
  cardDetails: { cardNumber: CARD_NUMBER, expiryDate: '1129' },
  driverNotes: ['Ring the bell'],
  charges: [],
  passengers: [{ name: 'Ann' }],
  stops: [
    { order: StopOrder.PICKUP, movementOrdinal: 0, address: '1 High St', arrivedTime: new Date(0) },
    { order: StopOrder.DROPOFF, movementOrdinal: 0, paxRegDetails: { uid: 5 } },
  ],
});

describe('DeviceStoreService', () => {
  beforeEach(() => localStorage.clear());

  /** Starts the app; what the last run has written is still on the phone. */
  async function launch({ isDevice = false } = {}): Promise<DeviceStoreService> {
    TestBed.resetTestingModule();
    const platform = { isDevice, isAndroid: isDevice, isIos: false, ready: () => Promise.resolve() };
    TestBed.overrideProvider(Platform, { useValue: platform });
    const store = TestBed.inject(DeviceStoreService);
    await store.loadFromStore();
    store.watchChanges();
    return store;
  }

  /** Writes are made in their order, so one that is made now ends after all before it. */
  async function written(): Promise<void> {
    await TestBed.inject(KeyValueStorage).set('END', null);
    await TestBed.inject(SecureStorage).set('END', null);
  }

  describe('active job', () => {
    it('survives a restart', async () => {
      const job = ActiveJob.init(jobRecord());
      (await launch()).setActiveJob(job);
      await written();

      const restored = (await launch()).activeJob.value;
      const withoutCardNumber = { cardDetails: { cardNumber: '', expiryDate: '' } };
      expect(restored).toEqual(job.withChanges(withoutCardNumber));
    });

    it('has a key at every stop, also where an older version of the app has stored it', async () => {
      localStorage.setItem('ACTIVE_JOB', JSON.stringify(jobRecord()));
      const store = await launch();
      const keys = () => store.activeJob.value?.stops?.map(({ key }) => key) ?? [];
      const [first, last] = keys();
      expect([first, last]).toEqual([expect.any(String), expect.any(String)]);
      expect(first).not.toBe(last);

      store.updateActiveJob({ id: 4711 }, { distance: 5 });
      await written();
      await launch();
      expect(keys()).toEqual([first, last]);
    });

    it('has its card numbers in the secure storage alone, written when they change', async () => {
      const terminal = { chipPinAuthAttempts: 1, cardDetails: { cardNumber: '67890', expiryDate: '0130' } };
      const store = await launch({ isDevice: true });
      const secureWrites = vi.spyOn(TestBed.inject(SecureStorage), 'set');
      const job = ActiveJob.init(jobRecord());
      store.setActiveJob(job);
      store.updateActiveJob(job, { distance: 10 });
      store.updateActiveJob(job, { chipAndPinDetails: terminal as JobRecord['chipAndPinDetails'] });
      store.updateActiveJob(job, { distance: 20 });
      expect(secureWrites).toHaveBeenCalledTimes(2);
      await written();
      expect(localStorage.getItem('ACTIVE_JOB')).not.toMatch(/4929|67890/);

      const restored = (await launch({ isDevice: true })).activeJob.value;
      expect(restored?.cardDetails).toEqual({ cardNumber: CARD_NUMBER, expiryDate: '1129' });
      expect(restored?.chipAndPinDetails).toEqual(terminal);

      TestBed.inject(DeviceStoreService).clearActiveJob();
      await written();
      expect(JSON.stringify({ ...localStorage })).not.toMatch(/4929|67890/);
    });

    it('keeps what the driver is editing while the position is written each second', async () => {
      const store = await launch();
      const job = ActiveJob.init({ ...jobRecord(), charges: [{ name: 'Parking' }] as JobRecord['charges'] });
      store.setActiveJob(job);
      const register = store.activeJob.value?.stops?.[1].paxRegDetails;
      const notes = store.activeJob.value?.driverNotes;
      const parking = store.activeJob.value?.charges?.[0];

      store.updateActiveJob(job, { distance: 10 });
      Object.assign(register ?? {}, { isPresent: true, isDirty: true });
      Object.assign(parking ?? {}, { driverValue: 250 });
      notes?.push('Second floor');
      store.updateActiveJob(job, { distance: 20, waitingTime: 1 });
      await written();

      for (const current of [store, await launch()]) {
        expect(current.activeJob.value).toMatchObject({
          distance: 20,
          stops: [{}, { paxRegDetails: { uid: 5, isPresent: true, isDirty: true } }],
          driverNotes: ['Ring the bell', 'Second floor'],
          charges: [{ name: 'Parking', driverValue: 250 }],
        });
      }
    });

    it('takes no change that was made for another job, nor makes a job of one', async () => {
      const store = await launch();
      const ended = ActiveJob.init(jobRecord());
      expect(store.updateActiveJob(ended, { distance: 5 })).toBe(false);
      expect(store.activeJob.value).toBeNull();

      store.setActiveJob(ended);
      const next = ActiveJob.init({ id: 4712 });
      store.setActiveJob(next);
      expect(store.updateActiveJob(ended, { distance: 5 })).toBe(false);
      expect(store.activeJob.value).toBe(next);
    });

    it('stays the same job when a street hire gets its number', async () => {
      const hire = (start: string) => ActiveJob.init({ isFlagDownJob: true, time: new Date(start) });
      const numbered = (id: number) =>
        ActiveJob.init({ id, isFlagDownJob: true, time: new Date('2026-03-01T09:59:00Z') });
      const store = await launch();
      const first = hire('2026-03-01T09:00:00Z');
      store.setActiveJob(first);
      store.renewActiveJob(numbered(1));
      store.renewActiveJob(numbered(1));
      expect(store.updateActiveJob(first, { distance: 5 })).toBe(true);
      expect(store.activeJob.value).toMatchObject({ id: 1, distance: 5 });

      const second = hire('2026-03-01T10:00:00Z');
      store.setActiveJob(second);
      expect(store.isActiveJob(first)).toBe(false);
      store.updateActiveJob(second, { id: 2 });
      expect([first, numbered(1), second, numbered(2)].map((job) => store.isActiveJob(job))).toEqual([
        false,
        false,
        true,
        true,
      ]);

      store.setActiveJob(ActiveJob.init({ id: 3 }));
      expect(store.isActiveJob(second)).toBe(false);
    });

    it.each([
      ['it joins others', 900, [7, 8], true],
      ['it goes on as one of them', 8, [8], true],
      ['only the others go on', 900, [9], false],
    ])('may be the same job when %s', async (_, id, journeys, isSame) => {
      const shared = (number: number, ...numbers: number[]) =>
        ActiveJob.init({
          id: number,
          movements: numbers.map((movementJobId) => ({ movementJobId }) as JobMovement),
        });
      const store = await launch();
      const job = shared(7, 7, 8);
      store.setActiveJob(job);
      store.renewActiveJob(shared(id, ...journeys));
      expect(store.isActiveJob(job)).toBe(isSame);
    });

    it('tells when another job takes its place, before that is there, and not when it only changes', async () => {
      const store = await launch();
      const handovers: unknown[] = [];
      store.jobHandover.subscribe((next) => handovers.push([store.activeJob.value?.id, next?.id]));
      store.claimActiveJob([5, 101]);
      store.clearActiveJob();
      store.setActiveJob(ActiveJob.init({ id: 1 }));
      store.updateActiveJob({ id: 1, time: undefined }, { distance: 5 });
      store.renewActiveJob(ActiveJob.init({ id: 2 }));
      expect(handovers).toEqual([[undefined, 1]]);

      store.setActiveJob(ActiveJob.init({ id: 3 }));
      store.claimActiveJob([6, 101]);
      store.claimActiveJob([5, 101]);
      store.clearActiveJob();
      expect(handovers.slice(1)).toEqual([
        [2, 3],
        [3, undefined],
        [undefined, 3],
        [3, undefined],
      ]);
    });

    it('is that of its driver and fleet alone, who find it again', async () => {
      const [ann, ben] = [
        [5, 101],
        [6, 101],
      ] as const;
      const first = await launch();
      first.claimActiveJob(ann);
      first.setActiveJob(ActiveJob.init(jobRecord()));
      await written();

      const next = await launch();
      next.claimActiveJob(ben);
      expect(next.activeJob.value).toBeNull();
      next.claimActiveJob([5, 102]);
      next.claimActiveJob(null);
      expect(next.activeJob.value).toBeNull();
      next.clearActiveJob();
      await written();

      const third = await launch();
      third.claimActiveJob(ben);
      third.claimActiveJob(ann);
      expect(third.activeJob.value?.id).toBe(4711);

      third.claimActiveJob(ben);
      third.setActiveJob(ActiveJob.init({ id: 8 }));
      third.clearActiveJob();
      await written();
      const last = await launch();
      last.claimActiveJob(ann);
      expect(last.activeJob.value).toBeNull();
    });

    it('leaves what is still needed of it when it ends, or gives way to the next', async () => {
      const store = await launch();
      store.setActiveJob(ActiveJob.init({ id: 4710 }));
      store.setActiveJob(ActiveJob.init(jobRecord()));
      expect(store.previousJob.value).toMatchObject({ id: 4710 });
      store.clearActiveJob();
      store.clearActiveJob();
      await written();

      const next = await launch();
      expect(next.activeJob.value).toBeNull();
      expect(next.previousJob.value).toMatchObject({ id: 4711, passengers: [{ name: 'Ann' }] });
    });
  });

  it.each([
    ['is cut short', '{"id":4711,"stops":[{"ord'],
    ['has another form', '{"id":4711,"stops":7}'],
    ['has a list in another form', '{"id":4711,"stops":[{"order":0}],"charges":5}'],
    ['has an empty charge', '{"id":4711,"stops":[{"order":0}],"charges":[null]}'],
    ['has come to where no job gets', '{"id":4711,"stops":[{"order":0}],"jobProgression":17}'],
  ])('starts without a job whose record %s', async (_, damaged) => {
    localStorage.setItem('ACTIVE_JOB', damaged);
    localStorage.setItem('NEXT_NPS_SURVEY_TIME', '5');
    const store = await launch();
    expect(store.activeJob.value).toBeNull();
    expect(store.nextNpsSurveyTime.value).toBe(5);
  });

  it('starts when the phone refuses its secrets, and keeps them', async () => {
    const first = await launch({ isDevice: true });
    first.setActiveJob(ActiveJob.init(jobRecord()));
    first.setStoredPassword('secret');
    await written();

    const refusal = vi.spyOn(SecureStorage.prototype, 'get').mockRejectedValue(new Error('locked'));
    const locked = await launch({ isDevice: true });
    refusal.mockRestore();
    expect(locked.storedPassword.value).toBeNull();
    expect(locked.activeJob.value?.id).toBe(4711);
    locked.updateActiveJob({ id: 4711 }, { distance: 5 });
    await written();

    const unlocked = await launch({ isDevice: true });
    expect(unlocked.storedPassword.value).toBe('secret');
    expect(unlocked.activeJob.value?.cardDetails?.cardNumber).toBe(CARD_NUMBER);
  });

  it('starts without a record that cannot be read, and with all others', async () => {
    localStorage.setItem('NEXT_NPS_SURVEY_TIME', '5');
    const { getItem } = Storage.prototype;
    const failure = vi.spyOn(Storage.prototype, 'getItem').mockImplementation(function (this: Storage, key) {
      if (key === 'USER') {
        throw new Error('disk');
      }
      return getItem.call(this, key);
    });
    onTestFinished(() => failure.mockRestore());
    const store = await launch();
    expect(store.user.value).toBeNull();
    expect(store.nextNpsSurveyTime.value).toBe(5);
  });

  it('takes for none what should be a list and is not', async () => {
    localStorage.setItem('LAST_SHORT_BREAK', '{"driverID":5}');
    expect((await launch()).lastShortBreak.value).toBeNull();
  });

  it.each([true, false])(
    'fails when the storage itself does, and finds all when that is back: on a device %s',
    async (isDevice) => {
      (await launch()).setActiveJob(ActiveJob.init(jobRecord()));
      await written();
      const failure = vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
        throw new Error('disk');
      });
      onTestFinished(() => failure.mockRestore());
      vi.spyOn(AppInfo.prototype, 'deviceId').mockResolvedValue('phone-1');
      await expect(launch({ isDevice })).rejects.toThrow('disk');
      failure.mockRestore();
      const store = TestBed.inject(DeviceStoreService);
      await store.loadFromStore();
      expect(store.activeJob.value?.id).toBe(4711);
      expect(await firstValue(store.deviceId)).toBeTruthy();
    },
  );

  it('has no preferences until the driver changes one, and fills in those of a later version', async () => {
    const first = await launch();
    expect(first.devicePreferences.value).toBeNull();
    first.setDevicePreferences({ foregroundGpsFreq: 3 });
    await written();
    const stored = JSON.parse(localStorage.getItem('DEVICE_PREFERENCES') ?? '') as Record<string, unknown>;
    delete stored['maxNextNpsSurveyFormPacingTime'];
    localStorage.setItem('DEVICE_PREFERENCES', JSON.stringify(stored));

    const next = await launch();
    expect(next.devicePreferences.value).toEqual({ ...defaultDevicePreferences, foregroundGpsFreq: 3 });
  });
});
