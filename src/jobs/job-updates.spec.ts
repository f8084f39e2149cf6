import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, NEVER, of } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertTexts } from '../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { UnhandledError } from '../backoffice/errors';
import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { FakeConnections } from '../dispatch/socket/testing/fake-connections';
import {
  MessageFilter,
  MessageNotSent,
  OPEN_CONNECTION,
  WebsocketService,
} from '../dispatch/socket/websocket.service';
import { JobFareMeter } from '../faremeter/job-fare-meter';
import { LocationProvider } from '../location/location-provider';
import { LoginService } from '../login/login.service';
import { LocalNotices } from '../platform/local-notices';
import { Platform } from '../platform/platform';
import { DriverVehiclesService } from '../signon/driver-vehicles.service';
import { ForcedSignOffService } from '../signon/forced-sign-off.service';
import { SelectVehicleService } from '../signon/select-vehicle.service';
import { SignOnSettingsService } from '../signon/sign-on-settings.service';
import { firstValue } from '../ui/streams';
import { JobStageService } from './job-stage.service';
import { JobUpdateService } from './job-update.service';
import { ActiveJob, JobProgression, JobRecord } from './model/active-job';
import { ChargeBasis, setFare } from './model/charge';
import { JobMessageParser } from './model/job-message-parser';
import { RepriceService } from './reprice.service';
import { FlagDownService } from './flag-down.service';

const second = 1000;
const { ACCEPTED, ARRIVED, POB, PAY } = JobProgression;

/** What the server says of a job, by the wire's own keys. */
const wireJob = (fields: object) => ({
  JN: 7,
  JG: 1,
  PA: 'High Street',
  PC: 'AB1 2CD',
  PLA: 52_000_000,
  PLO: -1_000_000,
  DA: 'Station',
  DC: 'AB1 3EF',
  DLA: 52_100_000,
  DLO: -1_100_000,
  PM: 'CASH',
  CG: ['0¦Fare¦10¦10¦£¦¦¦¦1¦'],
  ...fields,
});

/** Two journeys: both passengers get in, then both get out. */
const sharedJob = {
  JN: 90,
  MI: [7, 8],
  PA: ['High Street', 'Mill'],
  DA: ['Station', 'Sea'],
  ML: [0, 1, 0, 1],
  PX: [0, 0, -1, -1],
  PM: ['CASH', 'CCARD'],
  CCN: ['', '4242'],
  PNA: ['Ann', 'Bo', 'Ann', 'Bo'],
  MC: [true, false],
  CG: ['0¦Fare', ' ', '0¦Toll'],
};

/** The active job with the real link under it, between a driver and a server that the test plays. */
describe('the active job', () => {
  let connections: FakeConnections;
  let appState: AppStateService;
  let store: DeviceStoreService;
  let service: JobUpdateService;
  let fix: object | null;

  const inBackground = new BehaviorSubject<boolean | null>(null);
  const alerts = { toast: vi.fn(), show: vi.fn(), whileLoading: vi.fn() };
  const setHeader = vi.fn();
  const errors = { showToast: vi.fn() };
  const navigation = { navigateRoot: vi.fn(), navigateForward: vi.fn(), navigateBack: vi.fn() };
  const notices = { show: vi.fn(), remove: vi.fn() };
  const meter = {
    start: vi.fn(),
    restart: vi.fn(),
    end: vi.fn(),
    showFare: vi.fn(),
    showTariffPicker: vi.fn(),
  };

  const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
  const receive = (id: string, fields: object) =>
    connections.latest.reports.received(`=${id}${JSON.stringify(fields)}`);
  const sent = (id: string) => connections.sent(id);
  const toasts = () => alerts.toast.mock.calls.map(([{ message }]) => message as string);

  const configure = (settings: object) =>
    appState.setSession({ driverConfig: DriverConfig.init(Object.assign(new WsMsg.Config(), settings)) });
  const workOn = (fields: object, more: JobRecord = {}) => {
    const message = Object.assign(new WsMsg.Job(), {});
    Object.assign(message.fields, wireJob(fields));
    const job = ActiveJob.init({
      ...JobMessageParser.init(message),
      jobProgression: POB,
      currentDestinationIndex: 1,
      ...more,
    });
    store.setActiveJob(job);
    return job;
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    vi.clearAllMocks();
    alerts.show.mockResolvedValue({ closed: new Promise(() => undefined), setHeader });
    alerts.whileLoading.mockImplementation((_text: string, work: () => Promise<unknown>) => work());
    connections = new FakeConnections();
    fix = { latitude: 51.5, longitude: -0.12, accuracy: 10, velocity: 10 };
    TestBed.configureTestingModule({
      providers: [
        { provide: OPEN_CONNECTION, useValue: connections.open },
        { provide: MessageFilter, useExisting: DriverStatusProviderService },
        {
          provide: LocationProvider,
          useValue: {
            getCurrentPosition: () => Promise.resolve(fix),
            isDeviceReportingMockLocationsObservable: NEVER,
          },
        },
        { provide: TranslateService, useValue: { instant: (key: string) => key, get: of } },
        { provide: AlertPresenterService, useValue: alerts },
        { provide: AlertTexts, useValue: { plain: String } },
        { provide: ErrorAlertController, useValue: errors },
        { provide: AlertSoundService, useValue: { play: vi.fn(), stop: vi.fn(), getPath: () => false } },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: LocalNotices, useValue: notices },
        { provide: NavController, useValue: navigation },
        { provide: JobFareMeter, useValue: meter },
        // What only a sign-on needs.
        ...[LoginService, DriverVehiclesService, SelectVehicleService, SignOnSettingsService].map(
          (provide) => ({ provide, useValue: {} }),
        ),
      ],
    });
    appState = TestBed.inject(AppStateService);
    store = TestBed.inject(DeviceStoreService);
    service = TestBed.inject(JobUpdateService);
    service.onReady();
    void TestBed.inject(WebsocketService).connect('wss://fleet/ws/1');
    await wait();
    connections.latest.reports.opened();
    configure({ bookOnAfterPd: 'Y' });
  });

  afterEach(() => vi.useRealTimers());

  it('takes a change over once, and keeps how far the driver has come', async () => {
    workOn({}, { distance: 900 });
    receive('JU', wireJob({ JG: 2, DA: 'Airport' }));
    receive('JU', wireJob({ JG: 2, DA: 'Harbour' }));
    await wait();
    expect(store.activeJob.value).toMatchObject({ generationId: 2, jobProgression: POB, distance: 900 });
    expect(store.activeJob.value?.currentStop?.address).toBe('Airport');
    expect(toasts()).toEqual(['jobNavigation.jobUpdateAlert.message']);
  });

  it.each([
    ['its time', { PTI: 'Now' }, { displayTime: 'Now', currentStop: { address: 'Station', latitude: 52.1 } }],
    ['where it ends', { DA: 'Airport', QI: 4 }, { currentStop: { address: 'Airport', latitude: undefined } }],
    ['where it begins', { PA: 'Mill' }, { stops: [{ address: 'Mill' }, { address: 'Station' }] }],
    ['that it ends anywhere', { DA: '' }, { currentStop: { address: undefined, latitude: undefined } }],
  ])('keeps all else when an update says only %s', (_, fields, expected) => {
    workOn({ PNA: 'Ann', MC: true, ADPD: true });
    receive('JU', { JN: 7, JG: 2, ...fields });
    expect(store.activeJob.value).toMatchObject({
      ...expected,
      currentDestinationIndex: 1,
      paymentMethod: 'CASH',
      charges: [{ name: 'Fare' }],
      passengers: [{ name: 'Ann' }],
      asDirectedPricedAtPD: true,
      isCourier: true,
    });
  });

  it.each([
    [
      'a position',
      { DLA: 52_200_000 },
      { currentStop: { address: 'Station', latitude: 52.2, longitude: -1.1 } },
    ],
    [
      'both positions',
      { PLA: 52_300_000, DLA: 52_200_000 },
      { currentStop: { address: 'Station', latitude: 52.2 } },
    ],
    ['an address', { DC: '' }, { currentStop: { address: 'Station', postcode: undefined, latitude: 52.1 } }],
    ['a name', { PNA: 'Bo' }, { passengers: [{ name: 'Bo', telephoneNumber: '0123' }] }],
    ['an expiry', { CCE: '01/30' }, { cardDetails: { cardNumber: '4242', expiryDate: '01/30' } }],
  ])('keeps what belongs to %s when an update names that alone', (_, fields, expected) => {
    const passenger = { PNA: 'Ann', PTE: '0123' };
    workOn({ ...passenger, DC: 'AB1 1AA', PM: 'CCARD', CCN: '4242' });
    receive('JU', { JN: 7, JG: 2, ...fields });
    expect(store.activeJob.value).toMatchObject({
      passengers: [{ telephoneNumber: '0123' }],
      cardDetails: { cardNumber: '4242' },
      charges: [{ name: 'Fare' }],
      ...expected,
    });
  });

  it.each([
    ['how they are paid', { PM: ['ACCOUNT', 'CCARD'] }, ['ACCOUNT', 'CCARD'], ['Fare', 'Toll']],
    ['that all are paid alike', { PM: 'CASH' }, ['CASH', 'CASH'], ['Fare', 'Toll']],
    ['what they cost', { CG: ['0¦A', ' ', '0¦B'] }, ['CASH', 'CCARD'], ['A', 'B']],
    ['what the first costs', { CG: ['0¦A'] }, ['CASH', 'CCARD'], ['A', 'Toll']],
    ['that nothing is charged', { CG: [] }, ['CASH', 'CCARD'], [undefined, undefined]],
  ])('keeps all journeys of a shared one when an update says only %s', (_, fields, methods, charges) => {
    workOn(sharedJob);
    receive('JU', { JN: 90, JG: 2, ...fields });
    const journeys = store.activeJob.value?.splitSharedJob();
    expect(journeys?.map(({ paymentMethod }) => paymentMethod)).toEqual(methods);
    expect(journeys?.map((journey) => journey.charges?.at(0)?.name)).toEqual(charges);
    expect(store.activeJob.value?.movements?.map(({ isCourier }) => isCourier)).toEqual([true, false]);
  });

  it.each([
    ['what it costs', { CG: '0¦Extra' }, { charges: [[{ name: 'Fare' }], [{ name: 'Extra' }]] }],
    [
      'who pays',
      { PM: 'ACCOUNT', AID: 'A1' },
      { paymentMethod: ['CASH', 'ACCOUNT'], accountDetails: [undefined, {}] },
    ],
    ['who pays by which card', { CCN: '5151' }, { cardDetails: [null, { cardNumber: '5151' }] }],
    ['its passenger', { PNA: 'Cy' }, { passengers: [{ name: 'Ann' }, { name: 'Cy' }, { name: 'Ann' }, {}] }],
    ['where it ends', { DA: 'Port' }, { stops: [{}, {}, { address: 'Station' }, { address: 'Port' }] }],
    [
      'what it carries',
      { MC: true, AFT: true },
      { movements: [{ isCourier: true }, { needsTicketNum: true }] },
    ],
    [
      'what holds for the whole job',
      { PTI: '10:40', JA: 'Ramp' },
      { displayTime: undefined, attributes: undefined },
    ],
  ])('leaves the other journeys alone when an update says of one %s', (_, fields, expected) => {
    workOn(sharedJob);
    const before = store.activeJob.value?.splitSharedJob();
    receive('JU', { JN: 8, JG: 5, ...fields });
    expect(store.activeJob.value?.serialize()).toMatchObject({ id: 90, generationId: 1, ...expected });
    expect(store.activeJob.value?.splitSharedJob()[0]).toMatchObject(before?.[0] ?? {});
  });

  it('takes nothing from an update for another job, which gives only a part of that', () => {
    workOn({});
    receive('JU', { JN: 900, JG: 2, MC: true });
    expect(store.activeJob.value).toMatchObject({ id: 7, isCourier: false });
  });

  it.each([
    ['of one of two journeys', 8, 1, true],
    ['of a journey that is paid', 7, 3, true],
    ['of the last journey', 8, 3, false],
    ['by its own number', 90, 1, false],
  ])(
    'goes on, or not, after a cancel %s, and the driver knows what is gone',
    async (_, number, index, isHeld) => {
      workOn(sharedJob, { currentDestinationIndex: index });
      receive('JC', { JN: number, REA: 'No show' });
      await wait();
      expect(!!store.activeJob.value).toBe(isHeld);
      const header = isHeld
        ? { key: 'jobNavigation.jobCancelAlertOtherTitle', params: { jobId: number } }
        : 'jobNavigation.jobCancelAlertTitle';
      expect(alerts.show).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ header }));
    },
  );

  it.each([
    ['ends when its journeys are cancelled one after the other', () => undefined, false],
    ['ends so also when one has changed between', () => receive('JU', { JN: 8, JG: 2, DA: 'Port' }), false],
    [
      'goes on when one of them had been taken back',
      () => receive('JU', wireJob({ ...sharedJob, JG: 2 })),
      true,
    ],
  ])('%s', (_, meanwhile, isHeld) => {
    workOn(sharedJob);
    receive('JC', { JN: 7 });
    meanwhile();
    receive('JC', { JN: 8 });
    expect(!!store.activeJob.value).toBe(isHeld);
  });

  it('goes on with a shared ride that names fewer passengers than it has stops', () => {
    workOn({ ...sharedJob, PNA: 'Ann' });
    receive('JU', { JN: 8, PTE: '0123' });
    receive('JU', { JN: 8, CG: '0¦Extra' });
    const { passengers, charges } = store.activeJob.value?.copy().serialize() ?? {};
    expect(charges).toMatchObject([[{ name: 'Fare' }], [{ name: 'Extra' }]]);
    expect(passengers).toMatchObject([{ name: 'Ann' }, { telephoneNumber: '0123' }, {}, {}]);
  });

  it.each([
    ['alone', {}, [undefined, 'Ring', undefined, 'Ring']],
    ['beside one for all', { NB: 'Wait' }, ['Wait', 'Ring', 'Wait', 'Ring']],
  ])('has a note for one journey at all stops of that, %s', (_, fields, expected) => {
    workOn({ ...sharedJob, ...fields });
    receive('JU', { JN: 8, NB: 'Ring' });
    expect(Array.from(store.activeJob.value?.driverNotes ?? [])).toEqual(expected);
  });

  it('ends after the last payment, when the journeys that are left are taken out', async () => {
    const movements = JobMessageParser.init(
      Object.assign(new WsMsg.Job(), { movementJob: [7, 8] }),
    ).movements;
    movements?.splice(0, 1, { ...movements[0], completedAt: 1 });
    workOn(sharedJob, { movements, currentDestinationIndex: 3 });
    receive('JU', wireJob({ JN: 7, JG: 2 }));
    await wait();
    expect(store.activeJob.value).toBeNull();
    expect(store.previousJob.value?.id).toBe(7);
    expect(navigation.navigateBack).toHaveBeenCalledWith('/home');
    expect(appState.driverStatus.value).toMatchObject({ wantsBookingOn: true, isPOB: false });
  });

  it.each([
    ['the job joins another', { JN: 90, MI: [7, 8], DA: ['Station', 'Mill', 'Sea'], ML: [0, 0, 1, 1] }, true],
    ['the address is corrected', { DA: 'Station Road' }, true],
    ['another stop comes first', { PA: ['High Street', 'Mill'], PX: [0, 1, -1] }, false],
  ])('tells whoever asked about a stop whether that is still the next when %s', (_, fields, isCurrent) => {
    const stage = TestBed.inject(JobStageService);
    const asked = workOn({}).copy();
    const left = vi.fn();
    stage.whenLeft(asked).subscribe(left);
    receive('JU', wireJob({ JG: 2, PX: [0, -1, 0, -1], ...fields }));
    expect(stage.isCurrent(asked)).toBe(isCurrent);
    expect(left).toHaveBeenCalledTimes(isCurrent ? 0 : 1);
  });

  it('leaves its driver waiting for work when it is called off before the settings of the shift are there', () => {
    appState.setSession({ driverConfig: null });
    appState.setDriverStatus({ isSignedOn: true });
    workOn({});
    receive('JC', { JN: 7 });
    configure({ bookOnAfterPd: 'Y' });
    expect(appState.driverStatus.value.wantsBookingOn).toBe(true);
  });

  it('ends with a cancel, whatever arrives around it', async () => {
    workOn({});
    receive('JU', wireJob({ JG: 2 }));
    await wait(10);
    receive('JC', { JN: 7, REA: 'No show', RQP: true });
    receive('JU', wireJob({ JG: 3 }));
    await wait(second);
    expect(store.activeJob.value).toBeNull();
    expect(navigation.navigateBack).toHaveBeenCalledWith('/home');
    expect(appState.driverStatus.value).toMatchObject({
      wantsBookingOn: true,
      wantsPromotion: true,
      isPOB: false,
    });
    expect(alerts.show).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ message: { text: 'No show' } }),
    );
  });

  it.each([
    ['its own number', { JN: 7, JG: 2 }, true],
    ['its own number without a generation', { JN: 7, JG: undefined }, true],
    ['its own number once more', { JN: 7, JG: 1 }, false],
    ['another number', { JN: 8, JG: 9 }, false],
    [
      'a group that it joins',
      { JN: 90, JG: 1, MI: [7, 8], PA: ['High Street', 'Mill'], ML: [0, 1, 0] },
      true,
    ],
  ])('takes or leaves an update for %s', (_, fields, isTaken) => {
    workOn({});
    receive('JU', wireJob({ ...fields, PTI: 'New' }));
    expect(store.activeJob.value?.displayTime).toBe(isTaken ? 'New' : undefined);
  });

  it('turns the driver back from the payment when the journey goes on', async () => {
    workOn({}, { jobProgression: PAY });
    receive('JU', wireJob({ JG: 2, PA: ['High Street', 'Mill'], PX: [0, 1, -1] }));
    await wait();
    expect(store.activeJob.value).toMatchObject({
      jobProgression: ARRIVED,
      currentStop: { address: 'Mill' },
    });
    expect(appState.driverStatus.value).toMatchObject({ isArrived: true, isPOB: false, notify: true });
    expect(navigation.navigateRoot).toHaveBeenCalledWith('home/job/7');
    // The wait there costs money, and nothing for an hour by which somebody puts the clock forward.
    vi.setSystemTime(Date.now() + 3600 * second);
    const arrivedTime = store.activeJob.value?.currentStop?.arrivedTime as Date;
    expect(TestBed.inject(SteadyClock).since(arrivedTime.getTime())).toBeLessThan(second);
  });

  it('calls a driver back who looks at another app, until the cancel is read', async () => {
    Object.assign(TestBed.inject(Platform), { isDevice: true });
    inBackground.next(true);
    let read!: () => void;
    alerts.show.mockResolvedValue({ closed: new Promise<void>((resolve) => (read = resolve)), setHeader });
    workOn({});
    receive('JC', { JN: 7, REA: 'No show' });
    await wait(30 * second);
    const ids = notices.show.mock.calls.map(([{ id }]) => id as number);
    expect(ids).toEqual([ids[0], ids[0]]);
    expect(alerts.show).not.toHaveBeenCalled();

    inBackground.next(false);
    await wait();
    expect(alerts.show).toHaveBeenCalledOnce();
    read();
    await wait(second);
    expect(notices.remove).toHaveBeenCalledWith(ids[0]);
    notices.show.mockClear();
    await wait(60 * second);
    expect(notices.show).not.toHaveBeenCalled();
  });

  it('is told to be cancelled after the next offer, and by its number when that was accepted', async () => {
    Object.assign(TestBed.inject(Platform), { isDevice: true });
    inBackground.next(false);
    const { play } = TestBed.inject(AlertSoundService);
    const other = { key: 'jobNavigation.jobCancelAlertOtherTitle', params: { jobId: 7 } };
    workOn({});
    appState.setIsOnFojOffer(8);
    receive('JC', { JN: 7, REA: 'No show' });
    await wait(60 * second);
    expect(play).not.toHaveBeenCalled();
    expect(setHeader).not.toHaveBeenCalledWith(other);

    workOn({ JN: 8 });
    appState.setIsOnFojOffer(0);
    await wait(second);
    expect(play).toHaveBeenCalledExactlyOnceWith('jobCancelSound');
    expect(setHeader).toHaveBeenLastCalledWith(other);
  });

  it('is finished before the control centre signs the driver off', async () => {
    TestBed.inject(ForcedSignOffService).onReady();
    appState.setDriverStatus({ isSignedOn: true });
    const job = workOn({}, { jobProgression: PAY });
    receive('CSO', { REA: 'End of day', FJC: false });
    await wait(60 * second);
    expect([sent('SOF'), alerts.show.mock.calls]).toEqual([[], []]);
    expect(service.shouldBookOnAfterJobComplete()).toBe(false);

    void service.completePayment(job);
    await wait();
    expect(alerts.show).toHaveBeenCalledExactlyOnceWith({
      header: 'forceSignOff.title',
      message: { text: 'End of day' },
      hasNotice: true,
    });
    expect(sent('SOF')).toHaveLength(1);
    expect(service.shouldBookOnAfterJobComplete()).toBe(false);
  });

  it('counts as completed when the control centre says so, and not when it cancels', async () => {
    const completed: (number | undefined)[] = [];
    service.forcedCompletions.subscribe(({ id }) => completed.push(id));
    workOn({ JN: 6 });
    receive('JC', { JN: 6 });
    workOn({ JN: 7 });
    receive('JC', { JN: 7, CIS: true });
    await wait();
    expect(completed).toEqual([7]);
  });

  describe('that is completed', () => {
    const complete = (job: ActiveJob) => {
      const outcome = { error: undefined as Error | undefined, isSettled: false };
      service.completePayment(job, [{ name: 'Fare', quantity: 10 }]).then(
        () => (outcome.isSettled = true),
        (error: Error) => Object.assign(outcome, { error, isSettled: true }),
      );
      return outcome;
    };
    const card = { PM: 'CCARD', CCN: '4242' };

    it('is over when the server knows', async () => {
      const outcome = complete(workOn({}, { jobProgression: PAY }));
      await wait();
      expect(sent('PD')).toMatchObject([{ JN: 7, CH: ['Fare'], QY: [10], PM: 'CASH' }]);
      expect(outcome).toEqual({ isSettled: true });
      expect(store.activeJob.value).toBeNull();
    });

    it('is told once, whichever page completes it', async () => {
      const job = workOn(card, { jobProgression: PAY });
      const [first, second] = [complete(job), complete(job.copy())];
      await wait();
      receive('CCA', { JN: 7, CCAO: true });
      await wait();
      expect(sent('PD')).toHaveLength(1);
      expect(first).toEqual({ isSettled: true });
      expect(second.error?.name).toBe('JobAlreadyCompletedError');

      complete(workOn({ ...card, JN: 8 }, { jobProgression: PAY }));
      await wait();
      expect(sent('PD')).toHaveLength(2);
    });

    it('goes on to the next journey of a shared one, also when that has come since', async () => {
      const job = workOn({ JN: 90, MI: [7] }, { jobProgression: PAY });
      configure({ allowProgressToComplete: 'N' });
      complete(job);
      await wait();
      receive(
        'JU',
        wireJob({
          JN: 90,
          JG: 2,
          MI: [7, 8],
          PA: 'High Street',
          DA: ['Station', 'Mill', 'Sea'],
          ML: [0, 0, 1, 1],
          PX: [0, -1, 0, -1],
        }),
      );
      receive('ERSP', { GUID: sent('PD')[0]['GUID'] });
      await wait();
      expect(store.activeJob.value).toMatchObject({
        jobProgression: ACCEPTED,
        currentStop: { address: 'Mill' },
      });
      expect(job.movements).toMatchObject([{ completedAt: Date.now() }]);
      expect(appState.driverStatus.value.isPOB).toBe(false);
    });

    it.each([
      ['a card job that could not be sent fails at once', card, false, 10, 'MessageNotSent'],
      ['a card job waits long, and then counts as paid', card, true, 180, undefined],
      ['a cash job that needs a receipt waits for that', {}, true, 30, 'TimeoutError'],
      ['a cash job that needs a receipt could not be sent', {}, false, 10, 'MessageNotSent'],
    ])('%s', async (_, fields, isUp, seconds, error) => {
      configure({ allowProgressToComplete: 'N' });
      if (!isUp) {
        connections.latest.end({ type: 'close' });
        await wait();
      }
      const outcome = complete(workOn(fields, { jobProgression: PAY }));
      await wait(seconds * second - 1);
      expect(outcome.isSettled).toBe(!isUp);
      await wait(1);
      expect(outcome.error?.name).toBe(error);
      expect(store.activeJob.value === null).toBe(error === undefined);
    });

    it.each<[string, () => void, number, number]>([
      ['as long as it would have, for the answer that was lost', () => undefined, 120, 1],
      ['for nothing, if the card has paid meanwhile', () => receive('CCA', { JN: 7, CCAO: true }), 0, 1],
      ['for another card', () => receive('CCA', { JN: 7, CCAO: false }), 180, 2],
      ['for nothing, if it is a cash job now', () => receive('JU', wireJob({ JG: 2 })), 0, 2],
    ])('waits after a restart %s', async (_, meanwhile, seconds, completions) => {
      complete(workOn(card, { jobProgression: PAY }));
      await wait(30 * second);
      const stored = store.activeJob.value?.copy() as ActiveJob;
      store.clearActiveJob();
      store.setActiveJob(stored);
      await wait(30 * second);
      meanwhile();

      const start = Date.now();
      const completed = vi.fn(() => Date.now() - start);
      void service.completePayment(store.activeJob.value as ActiveJob).then(completed);
      await wait(180 * second);
      expect(completed).toHaveReturnedWith(seconds * second);
      expect(sent('PD')).toHaveLength(completions);
      expect(store.activeJob.value).toBeNull();
    });

    it('is paid in cash, and the driver hears if the card has paid after all', async () => {
      const outcome = complete(workOn(card, { jobProgression: PAY }));
      await wait();
      receive('JU', wireJob({ JG: 2 }));
      await wait();
      expect(outcome.error?.name).toBe('JobAlreadyCompletedError');
      complete(store.activeJob.value as ActiveJob);
      await wait();
      receive('CCA', { JN: 7, CCAO: true });
      const message = { key: 'jobPayment.cardPayment.late', params: { job: 7 } };
      expect(alerts.show).toHaveBeenCalledExactlyOnceWith({ message, hasNotice: true });
    });

    it('is paid in cash after a restart, and the driver hears of the card all the same', async () => {
      complete(workOn(card, { jobProgression: PAY }));
      await wait(second);
      const stored = store.activeJob.value?.copy() as ActiveJob;
      store.clearActiveJob();
      store.setActiveJob(stored);
      await wait();
      receive('JU', wireJob({ JG: 2 }));
      receive('CCA', { JN: 7, CCAO: true });
      expect(alerts.show).toHaveBeenCalledOnce();
    });

    it('is over when the control centre has cancelled whoever was still to come', async () => {
      const way = { ML: [0, 0, 1, 1], PX: [0, -1, 0, -1], PM: 'CASH', CCN: undefined };
      workOn({ ...sharedJob, ...way }, { jobProgression: PAY });
      receive('JC', { JN: 8 });
      complete(store.activeJob.value as ActiveJob);
      await wait();
      expect(store.activeJob.value).toBeNull();
    });

    it('is paid by card at each stop where somebody gets out', async () => {
      const job = workOn({ ...card, DA: ['Station', 'Mill'] }, { jobProgression: PAY });
      complete(job);
      await wait();
      receive('CCA', { JN: 7, CCAO: true });
      await wait();
      expect(store.activeJob.value).toMatchObject({ jobProgression: POB, currentStop: { address: 'Mill' } });
      store.updateActiveJob(job, { jobProgression: PAY });
      complete(store.activeJob.value as ActiveJob);
      await wait();
      expect(sent('PD')).toHaveLength(2);
    });

    it.each([
      [
        'when the card is declined',
        'CCA',
        { JN: 7, CCAO: false, CCAT: 'No funds' },
        'CardAuthError: No funds',
        true,
      ],
      ['when the control centre takes the job away', 'JC', { JN: 7 }, 'JobAlreadyCompletedError', false],
    ])('fails %s', async (_, id, fields, error, isHeld) => {
      const outcome = complete(workOn(card, { jobProgression: PAY }));
      await wait();
      receive(id, fields);
      await wait();
      expect(String(outcome.error)).toBe(error);
      expect(!!store.activeJob.value).toBe(isHeld);
    });
  });

  describe('from the street', () => {
    const hire = () => TestBed.inject(FlagDownService).sendFlagDown();

    it('becomes the job that the server makes of it, with the passenger still on board', async () => {
      configure({ showFlagDownBtn: 'Y', convStToRadio: 'Y', qNo: 4, qName: 'Centre' });
      void hire();
      void hire();
      await wait();
      expect([sent('STH'), sent('ACJ')]).toMatchObject([[{ POB: true }], [{ FAAT: false }]]);
      expect(navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith('home/job/streethire');
      const record = store.activeJob.value as ActiveJob;
      expect(record.stops).toMatchObject([{ latitude: 51.5 }, { address: 'flagDown.defaultDropoff' }]);

      // Of an offer that the driver has rejected.
      receive('JC', { JN: 3, REA: 'Another job' });
      receive('JU', wireJob({ JN: 70, QI: 4 }));
      await wait();
      expect(alerts.show).not.toHaveBeenCalled();
      expect(store.activeJob.value).toMatchObject({ id: 70, jobProgression: POB, isFlagDownJob: true });
      expect(store.activeJob.value?.currentStop?.queue?.name).toBe('Centre');
      expect(store.isActiveJob(record)).toBe(true);
      expect(appState.driverStatus.value).toMatchObject({ isOnDespatchedJob: true, isOnFlagDownJob: false });
    });

    it('does not become a journey of the job before it, or the next on offer, of which there is news', async () => {
      workOn(sharedJob);
      store.clearActiveJob();
      configure({ showFlagDownBtn: 'Y', convStToRadio: 'Y' });
      void hire();
      await wait();
      receive('JU', wireJob({ JN: 8, JG: 9 }));
      appState.setIsOnFojOffer(9);
      receive('JU', wireJob({ JN: 9 }));
      receive('JU', wireJob({ JN: 70 }));
      expect(store.activeJob.value?.id).toBe(70);
    });

    it('begins without a position and without the link, and is reported when that is back', async () => {
      configure({ showFlagDownBtn: 'Y', convStToRadio: 'Y' });
      fix = null;
      connections.latest.end({ type: 'close' });
      void hire();
      await wait(10 * second);
      expect(store.activeJob.value?.jobProgression).toBe(POB);
      connections.latest.reports.opened();
      expect([sent('STH'), sent('ACJ')]).toMatchObject([[{ POB: true }], [{}]]);
    });

    it('does not begin when the server has to take note and stays silent', async () => {
      configure({ showFlagDownBtn: 'Y' });
      appState.setSession({ ondrelMsgAckVersion: 1 });
      void hire();
      await wait(10 * second);
      expect(store.activeJob.value).toBeNull();
      expect(errors.showToast.mock.calls).toEqual([[ErrorCode.STREET_HIRE_TIMEOUT]]);
    });
  });

  describe('with a meter', () => {
    const tariffs = ['Day¦300/1000/120/1', 'Night¦400/1000/120/1'];
    const charges = ['1¦Day¦1¦1¦£¦¦¦¦1¦', '1¦Night¦1¦1¦£¦¦¦¦1¦'];
    const streetHire = { id: undefined, isFlagDownJob: true };
    /** As the ride began. */
    const metered = { selectedTariff: { defaultTariff: tariffs[0] } };
    const unchosen = { availableFMTariffs: tariffs.map((defaultTariff) => ({ defaultTariff })) };

    it.each([
      ['goes on with it', metered, { FMT: tariffs, CG: charges }, ['restart']],
      ['puts it out when nothing is metered any more', metered, {}, ['end']],
      ['goes on without it', {}, { FMT: tariffs, CG: charges }, ['end']],
      ['leaves it to the driver to choose the tariff', unchosen, { FMT: tariffs, CG: charges }, ['restart']],
      ['starts it for a passenger from the street', streetHire, { FMT: tariffs[0], CG: charges }, ['start']],
      ['has the tariff chosen first', streetHire, { FMT: tariffs, CG: charges }, ['showTariffPicker']],
      ['is too late for it', { ...streetHire, jobProgression: PAY }, { FMT: tariffs, CG: charges }, []],
    ])('%s', (_, record, fields, expected) => {
      configure({ countryCode: 'GBR', fareMeterIsEnabled: true, fareMeterTariffSelect: true });
      workOn({}, record);
      receive('JU', wireJob({ JG: 2, ...fields }));
      const { showFare, ...calls } = meter;
      const called = Object.entries(calls).filter(([, { mock }]) => mock.calls.length > 0);
      expect(called.map(([name]) => name)).toEqual(expected);
      expect(showFare).toHaveBeenCalledWith(store.activeJob.value);
    });
  });

  it('stays metered, or not, as it began with its passenger, whatever the fleet has set since', () => {
    const fields = { FMT: ['Day¦300/1000/120/1'], CG: ['1¦Day¦1¦1¦£¦¦¦¦1¦'] };
    for (const isMetered of [true, false]) {
      configure({ countryCode: 'GBR', fareMeterIsEnabled: isMetered });
      const job = workOn(fields);
      job.setFMSettings(appState.driverConfig.value as DriverConfig);
      configure({ countryCode: 'GBR', fareMeterIsEnabled: !isMetered });
      receive('JU', wireJob({ JG: 2, ...fields }));
      expect(!!store.activeJob.value?.fareMeterCharge).toBe(isMetered);
      store.clearActiveJob();
    }
  });

  it.each<[string, JobRecord, string]>([
    ['goes on with its meter', {}, 'restart'],
    ['gets its meter as it gets its number', { id: undefined, isFlagDownJob: true }, 'start'],
  ])('%s when an update comes before the settings of the shift', async (_, record, call) => {
    const fields = { FMT: ['Day¦300/1000/120/1'], CG: ['1¦Day¦1¦1¦£¦¦¦¦1¦'] };
    const job = workOn(record.isFlagDownJob ? {} : fields, record);
    job.markChargeForFareMeter({ defaultTariff: fields.FMT[0] }, '£');
    appState.setSession({ driverConfig: null });
    receive('JU', wireJob({ JG: 2, ...fields }));
    expect(meter.end).not.toHaveBeenCalled();
    configure({ countryCode: 'GBR', fareMeterIsEnabled: true });
    await wait();
    expect(meter.end).not.toHaveBeenCalled();
    expect(meter[call as 'start']).toHaveBeenCalledOnce();
    expect(store.activeJob.value?.fareMeterCharge?.name).toBe('Day');
  });

  it('keeps the tariff that the driver has chosen, and the fare that waits to be paid', () => {
    const tariffs = ['Day¦300/1000/120/1', 'Night¦400/1000/120/1'];
    const fields = { FMT: tariffs, CG: ['1¦Day¦1¦1¦£¦¦¦¦1¦', '1¦Night¦1¦1¦£¦¦¦¦1¦'] };
    configure({ countryCode: 'GBR', fareMeterIsEnabled: true, fareMeterTariffSelect: true });
    const job = workOn(fields, { jobProgression: PAY, selectedTariff: { defaultTariff: tariffs[1] } });
    job.markChargeForFareMeter({ defaultTariff: tariffs[1] }, '£');
    job.charges?.forEach((charge) => setFare(charge, 12.5));
    receive('JU', wireJob({ JG: 2, ...fields }));
    expect(store.activeJob.value?.charges).toMatchObject([
      { name: 'Night', isFareMeterCharge: true, chargeBasis: ChargeBasis.FLAT_RATE, quantity: 12.5 },
    ]);
  });

  it.each<[string, () => unknown]>([
    ['the control centre cancels it', () => receive('JC', { JN: 7 })],
    ['the control centre ends the shift with it', () => receive('CSO', { FJC: true })],
    ['the next job takes its place', () => workOn({ JN: 8 })],
  ])('keeps nobody waiting for it when %s', async (_, end) => {
    TestBed.inject(ForcedSignOffService).onReady();
    const job = workOn({});
    const updates = vi.fn();
    service.jobDidUpdate.subscribe(updates);
    const priced = vi.fn();
    void TestBed.inject(RepriceService).jobCompleteReprice(job).then(priced);
    await wait();
    end();
    await wait();
    expect(updates).toHaveBeenCalledExactlyOnceWith(null);
    expect(priced).toHaveBeenCalled();
  });

  it('takes its new price also before the phone tells that it has asked for it', async () => {
    const job = workOn({});
    connections.latest.hold();
    const priced = vi.fn();
    void TestBed.inject(RepriceService).jobCompleteReprice(job).then(priced);
    await wait();
    receive('JU', wireJob({ JG: 2 }));
    await wait(second);
    expect(priced).toHaveBeenCalled();
  });

  it('stays as it is when it cannot be priced anew for want of a link', async () => {
    const job = workOn({});
    connections.latest.end({ type: 'close' });
    const refused = vi.fn();
    TestBed.inject(RepriceService).jobCompleteReprice(job).catch(refused);
    await wait();
    expect(refused).toHaveBeenCalledExactlyOnceWith(expect.any(MessageNotSent));
    expect(store.activeJob.value?.repriceRequested).toBeFalsy();
    expect(errors.showToast).not.toHaveBeenCalled();
  });

  it('is priced anew without a word about the update that brings the price', async () => {
    const job = workOn({});
    const priced = vi.fn();
    void TestBed.inject(RepriceService).jobCompleteReprice(job).then(priced);
    await wait();
    expect(sent('PCR')).toMatchObject([{ JN: 7, TDM: 0, TDDM: 0 }]);
    receive('JU', wireJob({ JG: 2 }));
    await wait();
    expect(priced).toHaveBeenCalled();
    expect(toasts()).toEqual([]);
    receive('JU', wireJob({ JG: 3 }));
    await wait();
    expect(toasts()).toHaveLength(1);
  });

  it('keeps its vias when the server refuses new ones, and tells why', async () => {
    const failed = vi.fn();
    service
      .updateVias([{ address: 'Mill', movementOrdinal: 0, order: 1 }], workOn({}))
      .subscribe({ error: failed });
    await wait();
    const [{ GUID, ...request }] = sent('VIARQ');
    expect(request).toMatchObject({ JN: 7, JG: 1, PA: ['Mill'], PLA: [null], QI: [null] });
    receive('ERROR', { GUID, ERRID: 22 });
    expect(failed).toHaveBeenCalledWith(
      expect.objectContaining({ name: 'SetViaError', message: 'error.message.BAD_JOB_GENERATION_ID' }),
    );
  });

  it('has its passenger rated, or tells why not', async () => {
    await service.sendPassengerRating(7, true);
    expect(sent('CRRP')).toMatchObject([{ JN: 7, CUSR: 1 }]);
    connections.latest.end({ type: 'close' });
    await wait();
    const error: UnhandledError = await service.sendPassengerRating(7, false).catch((reason) => reason);
    expect(await firstValue(error.translatableMessage)).toBe('error.websocket.toast.default');
  });
});
