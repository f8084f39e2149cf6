import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { EMPTY, of, throwError, TimeoutError } from 'rxjs';

import { AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { LocationProvider } from '../../location/location-provider';
import { LocationFix } from '../../location/model/location-fix';
import { WsMsg } from '../messages/ws-msg';
import { FakeConnections } from '../socket/testing/fake-connections';
import {
  MessageFilter,
  MessageNotSent,
  OPEN_CONNECTION,
  WebsocketService,
} from '../socket/websocket.service';
import { DriverStatusProviderService } from './driver-status-provider.service';
import { KeepAliveService } from './keep-alive.service';
import { ReconnectionService } from './reconnection.service';

const second = 1000;

/** The whole link as the app has it, between a driver who signs on and off and a server played by the test. */
describe('the dispatch link', () => {
  let connections: FakeConnections;
  let websocket: WebsocketService;
  let appState: AppStateService;
  let reconnection: ReconnectionService;
  /** Null while no position comes. */
  let fix: Partial<LocationFix> | null;
  const whileLoading = vi.fn((_message: string, work: () => Promise<unknown>) => work());

  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const sent = (id: string) =>
    connections.all.flatMap(({ frames }) => frames).filter((frame) => frame.startsWith(`=${id}{`));

  const signOn = async () => {
    void websocket.connect('wss://fleet/ws/1');
    await wait(0);
    connections.latest.reports.opened();
    appState.setDriverStatus({ isSignedOn: true });
    await wait(0);
  };
  const signOff = async () => {
    appState.setDriverStatus({ isSignedOn: false });
    const closed = websocket.close();
    connections.latest.end({ type: 'close', code: 1000 });
    await closed;
  };
  /** The connection comes back as soon as the link tries again. */
  const reopen = async () => {
    await wait(second);
    connections.latest.reports.opened();
    await wait(0);
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    connections = new FakeConnections();
    fix = { latitude: 51.5, longitude: -0.12, accuracy: 10, velocity: 10 };
    const location: Pick<LocationProvider, 'getCurrentPosition'> = {
      getCurrentPosition: (_filter, options) =>
        fix
          ? Promise.resolve(fix as LocationFix)
          : new Promise((_resolve, reject) => setTimeout(() => reject(new Error('None')), options?.timeout)),
    };
    whileLoading.mockClear();
    TestBed.configureTestingModule({
      providers: [
        { provide: OPEN_CONNECTION, useValue: connections.open },
        { provide: MessageFilter, useExisting: DriverStatusProviderService },
        { provide: LocationProvider, useValue: location },
        {
          provide: DeviceStoreService,
          useValue: { deviceId: of('phone-1'), jobHandover: EMPTY, devicePreferences: { value: null } },
        },
        { provide: AlertPresenterService, useValue: { whileLoading } },
        { provide: TranslateService, useValue: { instant: (key: string) => key } },
      ],
    });
    websocket = TestBed.inject(WebsocketService);
    appState = TestBed.inject(AppStateService);
    reconnection = TestBed.inject(ReconnectionService);
    TestBed.inject(KeepAliveService).onReady();
    appState.setSession({ taxiNo: '7' });
  });

  it('stamps each message with position and status, and waits 5 s for a position, but not at each message', async () => {
    await signOn();
    appState.setDriverStatus({ wantsBookingOn: true });
    const message = Object.assign(new WsMsg.QBkOn(), { qNo: 3 });
    void websocket.send(message);
    await wait(0);
    fix = null;
    void websocket.send(message);
    await wait(5 * second - 1);
    expect(sent('BON')).toEqual([
      '=BON{"QI":3,"GA":10,"GD":0,"LA":51500000,"LO":-120000,"GV":36,"DST":5122}',
    ]);
    await wait(1);
    expect(sent('BON')[1]).toBe('=BON{"QI":3,"DST":5122}');
    void websocket.send(message);
    await wait(0);
    expect(sent('BON')).toHaveLength(3);
  });

  it('replaces a connection that leaves three echoes in a row unanswered, and only such a one', async () => {
    await signOn();
    const hung = connections.latest;
    const answer = () => hung.reports.received('=ERSP{}');
    await wait(129 * second);
    answer();
    // Two more misses since.
    await wait(171 * second);
    answer();
    await wait(189 * second);
    expect(sent('GU')).toHaveLength(9);
    expect(hung.isClosed).toBe(false);

    await wait(second);
    expect(hung.isClosed).toBe(true);
    expect(reconnection.isMidReconnect).toBe(true);
    await reopen();
    await wait(second);
    expect(reconnection.isMidReconnect).toBe(false);
    expect(connections.all).toHaveLength(2);
    expect(sent('CO')).toEqual([expect.stringMatching(/^=CO{"SN":"phone-1","TN":"7",/)]);
  });

  it('names the phone once on each connection that replaces another', async () => {
    await signOn();
    connections.latest.end({ type: 'close' });
    await reopen();
    expect(connections.latest.frames).toHaveLength(1);

    // This one drops, and the next one opens, while its message still waits for a position.
    fix = null;
    connections.latest.end({ type: 'close' });
    await reopen();
    connections.latest.end({ type: 'close' });
    await reopen();
    await wait(10 * second);
    expect(sent('CO')).toHaveLength(2);
    expect(connections.latest.frames).toHaveLength(1);
  });

  it('lets a sign-off end a reconnect, and repairs the link of the next sign-on as well', async () => {
    await signOn();
    await wait(130 * second);
    expect(reconnection.isMidReconnect).toBe(true);
    await signOff();
    await wait(300 * second);
    expect(reconnection.isMidReconnect).toBe(false);
    expect(connections.all).toHaveLength(1);

    await signOn();
    expect(sent('CO')).toEqual([]);
    await wait(130 * second);
    await reopen();
    expect(connections.all).toHaveLength(3);
    expect(sent('CO')).toHaveLength(1);
  });

  it.each([
    [new TimeoutError(), true],
    [new MessageNotSent(), true],
    [new Error('refused'), false],
  ])('passes a failed request on, and restarts the link: %s, %s', async (error, isRestarted) => {
    await signOn();
    const failed = vi.fn();
    throwError(() => error)
      .pipe(reconnection.reconnectOp())
      .subscribe({ error: failed });
    expect(failed).toHaveBeenCalledExactlyOnceWith(error);
    expect(connections.latest.isClosed).toBe(isRestarted);
  });

  it('shows the driver that a reconnect is waited for, until the link is up or the time is over', async () => {
    await signOn();
    await reconnection.waitForReconnect(30 * second);
    expect(whileLoading).not.toHaveBeenCalled();

    void reconnection.reconnect();
    const outcomes: string[] = [];
    const waitFor = (ms: number) =>
      reconnection.waitForReconnect(ms).then(
        () => outcomes.push('up'),
        ({ name, message }: Error) => outcomes.push(`${name}: ${message}`),
      );
    void waitFor(500);
    void waitFor(30 * second);
    await reopen();
    await wait(second);
    expect(outcomes).toEqual(['TimeoutError: error.websocket.ReconnectionTimeout', 'up']);
    expect(whileLoading).toHaveBeenCalledTimes(2);
  });
});
