import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FakeConnections } from '../dispatch/socket/testing/fake-connections';
import { MessageFilter, OPEN_CONNECTION, WebsocketService } from '../dispatch/socket/websocket.service';
import { KeyValueStorage } from '../platform/key-value-storage';
import {
  ActiveJob,
  AuthFailureAction,
  JobProgression,
  JobRecord,
  PaymentMethod,
  StopOrder,
  StopReport,
} from './model/active-job';
import { mergeJobUpdate } from './model/merge-job-update';
import { StopReportService } from './stop-report.service';

const { PICKUP, VIA, DROPOFF } = StopOrder;

const arrival = (progress: number): StopReport => ({ kind: 'arrived', progress: { id: 7, progress } });
const boarding = (progress: number, signData?: string): StopReport => ({
  kind: 'on-board',
  progress: { id: 7, movementJobId: 70, progress },
  signData,
});

/** A phone that may be restarted at any time, and the server's end of its link. */
describe('what the server is told at the stops', () => {
  let connections: FakeConnections;

  const store = () => TestBed.inject(DeviceStoreService);
  const wait = () => vi.advanceTimersByTimeAsync(0);
  const sent = () =>
    connections.all.flatMap(({ frames }) => frames).map((frame) => frame.replace(/^=(\w+)(.*)/, '$1 $2'));

  /** What the last run has written is still on the phone, and nothing else. */
  const launch = async () => {
    TestBed.resetTestingModule();
    connections = new FakeConnections();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: OPEN_CONNECTION, useValue: connections.open },
        {
          provide: MessageFilter,
          useValue: { bindToMessage: (message: object) => Promise.resolve(message) },
        },
      ],
    });
    await store().loadFromStore();
    store().watchChanges();
    TestBed.inject(StopReportService).onReady();
  };
  const restart = async () => {
    await TestBed.inject(KeyValueStorage).set('END', null);
    await launch();
  };
  const signOn = async (isAccepted = true) => {
    const appState = TestBed.inject(AppStateService);
    appState.setDriverStatus({ isSigningOn: true });
    void TestBed.inject(WebsocketService).connect('wss://fleet/ws/1');
    await wait();
    connections.latest.reports.opened();
    await wait();
    if (isAccepted) {
      appState.setDriverStatus({ isSigningOn: false, isSignedOn: true });
      await wait();
    }
  };
  const loseLink = () => connections.latest.end({ type: 'close' });

  const hold = (record: JobRecord = {}) => {
    const stops = [PICKUP, VIA, DROPOFF].map((order) => ({ order, movementOrdinal: 0, countIn: order + 1 }));
    store().setActiveJob(ActiveJob.init({ id: 7, stops, ...record }));
  };
  const report = (told: StopReport, changes?: JobRecord) => {
    const job = store().activeJob.value as ActiveJob;
    TestBed.inject(StopReportService).report(job, told, changes);
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'info').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    localStorage.clear();
    await launch();
  });
  afterEach(() => void vi.useRealTimers());

  it('goes out late and in order when the app was restarted in a dead spot, and only once', async () => {
    hold();
    await signOn();
    report(arrival(1));
    await wait();
    expect(sent()).toEqual(['AA {"JN":7,"JP":1}']);
    loseLink();
    report(boarding(2, 'iVBO'), { currentDestinationIndex: 1 });
    report(arrival(3));
    report(boarding(4), { currentDestinationIndex: 2 });
    await wait();
    // A change of the way in between must not lose them.
    const job = store().activeJob.value as ActiveJob;
    store().renewActiveJob(mergeJobUpdate(job, { id: 7, stops: job.stops?.map((stop) => ({ ...stop })) }));

    await restart();
    expect(localStorage.getItem('ACTIVE_JOB')).not.toContain('iVBO');
    await signOn(false);
    expect(sent()).toEqual([]);
    TestBed.inject(AppStateService).setDriverStatus({ isSigningOn: false, isSignedOn: true });
    await wait();
    const late = [
      'PO {"JN":7,"MI":70,"JP":2,"IC":1,"OC":0,"SID":"iVBO"}',
      'AA {"JN":7,"JP":3}',
      'PO {"JN":7,"MI":70,"JP":4,"IC":2,"OC":0}',
    ];
    expect(sent()).toEqual(late);
    expect(JSON.stringify({ ...localStorage })).not.toContain('iVBO');

    await restart();
    await signOn();
    expect(sent()).toEqual([]);
  });

  it('is left for the next shift when this one ends first', async () => {
    hold();
    await signOn();
    loseLink();
    report(arrival(1));
    await wait();
    await TestBed.inject(WebsocketService).close();
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: false });
    await signOn();
    expect(sent()).toEqual(['AA {"JN":7,"JP":1}']);
  });

  const hire: StopReport[] = [{ kind: 'street-hire' }, { kind: 'job-wanted', fareAllAvailableTariffs: true }];
  const declined = {
    jobProgression: JobProgression.PAY,
    paymentMethod: PaymentMethod.CARD,
    cardDetails: { cardNumber: '4242' },
    authFailureAction: AuthFailureAction.PAY_CASH,
  };
  const cash: StopReport[] = [{ kind: 'cash-wanted' }];

  it.each<[string, JobRecord, StopReport[], string[]]>([
    ['a street hire', { id: undefined }, hire, ['STH {"POB":true}', 'ACJ {"FAAT":true}']],
    ['nothing of a hire that merely has no number', { id: undefined }, [], []],
    ['nothing of a hire that has become a job', {}, hire, []],
    [
      'the wish to take cash',
      declined,
      cash,
      ['PR {"JN":7,"PRD":"jobPayment.cardPayment.convertToCashByOffice"}'],
    ],
    ['no wish to take cash for a cash job', { ...declined, paymentMethod: PaymentMethod.CASH }, cash, []],
    [
      'no such wish that has been dropped',
      { ...declined, authFailureAction: AuthFailureAction.NONE },
      cash,
      [],
    ],
  ])('tells late of %s', async (_, record, unsent, expected) => {
    hold({
      ...record,
      stops: [
        { order: PICKUP, movementOrdinal: 0, unsent },
        { order: DROPOFF, movementOrdinal: 0 },
      ],
    });
    await restart();
    await signOn();
    expect(sent()).toEqual(expected);
  });
});
