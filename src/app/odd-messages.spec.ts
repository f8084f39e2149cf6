/*
 * Runs the configured app with a fake connection and throws malformed messages at it, then checks
 * that sound ones still work. For each kind of message and each odd value a new shift begins and
 * two odd messages arrive. After that one last shift hears a sound message of every kind, each
 * with its own check of the state or of the answer sent. No error may have reached the
 * ErrorHandler by the end.
 */
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { wireKeys } from '../dispatch/messages/wire-keys';
import { FakeConnections } from '../dispatch/socket/testing/fake-connections';
import { OPEN_CONNECTION, WebsocketService } from '../dispatch/socket/websocket.service';
import { ActiveJob } from '../jobs/model/active-job';
import { FakeDialogs } from '../jobs/offer/testing/fake-dialogs';
import { FakeDeviceLocation } from '../location/testing/fake-device-location';
import { DeviceLocation } from '../platform/device-location';
import { LOCATION_DIAGNOSTICS_PLUGIN } from '../platform/location-diagnostics';
import { QueueAvailability } from '../queues/model/queue-status';
import { QueueListService } from '../queues/queue-list.service';
import { SinBinService } from '../sinbin/sin-bin.service';
import { AlertPresenterService } from './alerts/alert-presenter.service';
import { ModalController } from './alerts/modal-controller';
import { appConfig } from './app.config';
import { AlertSoundService } from './device/alert-sound.service';
import { StartupService } from './startup.service';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';
import { varyEnvironment } from './state/testing/vary-environment';

/** Offices of many ages send texts for numbers, lists for texts, and worse. */
const nonsense = [
  ...[null, '', 'x', 'a¦b¦c', '7', -1, 1.5, 99_999_999, 1e21, true],
  ...[{}, [], [null, [], {}, 'x'], [7, 99_999_999]],
];

// What the app loads when it first needs it takes real time, and much of that on a busy machine.
beforeAll(() =>
  Promise.all([
    import('../dispatch/link/driver-status-provider.service'),
    import('../signon/sign-on-handler'),
  ]),
);

it('hears every kind of message through a shift, whatever came before', async () => {
  // Shifts, waits and timeouts then pass without real time, which the hundreds of rounds below
  // depend on.
  vi.useFakeTimers();
  // Its posts would go on while other tests run.
  varyEnvironment({ loggingApi: '' });
  // Odd messages may well be logged, and that would flood the output.
  for (const level of ['debug', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockReturnValue();
  }
  const connections = new FakeConnections();
  // Collects what the app could not handle; the last line of the test demands that it stayed
  // unused.
  const handleError = vi.fn();
  const stub = { onReady: vi.fn(), play: vi.fn(), stop: vi.fn(), toast: vi.fn() };
  // An alert that nobody ever closes, so code that waits for its closing goes no further.
  const alert = { closed: new Promise(() => undefined), close: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      ...appConfig.providers,
      provideHttpClientTesting(),
      { provide: ErrorHandler, useValue: { handleError } },
      { provide: OPEN_CONNECTION, useValue: connections.open },
      { provide: DeviceLocation, useValue: new FakeDeviceLocation() },
      { provide: LOCATION_DIAGNOSTICS_PLUGIN, useValue: {} },
      { provide: ModalController, useValue: new FakeDialogs() },
      { provide: AlertPresenterService, useValue: { ...stub, show: () => Promise.resolve(alert) } },
      { provide: AlertSoundService, useValue: stub },
    ],
  });
  const appState = TestBed.inject(AppStateService);
  const store = TestBed.inject(DeviceStoreService);
  const queues = TestBed.inject(QueueListService).queueList;
  // The async form also lets promises settle between the timers, which the handling of a message
  // may need.
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  // Writes a message as it comes over the wire, such as =QL{"QI":5,"QT":3}, to the newest
  // connection, and gives the app 10 ms to deal with it.
  const receive = (id: string, fields: object) => {
    connections.latest.reports.received(`=${id}${JSON.stringify(fields)}`);
    return wait(10);
  };
  // The brace ends the id, so a search for DS does not match a frame that begins with =DSR.
  const hasSent = (id: string) => connections.latest.frames.some((frame) => frame.startsWith(`=${id}{`));

  /** A sound message of each kind that the app listens for, and what is then to be seen of it. */
  const kinds: Record<string, [fields: object, isHeard: () => unknown]> = {
    SOR: [{ SRE: true, TN: 12 }, () => appState.session.value?.taxiNo === 12],
    CFG: [{ JOT: 15, QI: [5, 6], QNA: ['Station', 'Hill'] }, () => queues.value?.[1]?.name === 'Hill'],
    QL: [{ QI: 5, QT: 3 }, () => queues.value?.[0].vehiclesCount === 3],
    QPR: [{ QI: 5, QP: 2 }, () => appState.currentQueue.value?.id === 5],
    CBO: [{}, () => !appState.currentQueue.value],
    QS: [{ QI: 5, QS: 1 }, () => queues.value?.[0].availability === QueueAvailability.CAN_BOOK_ON],
    CBON: [{ QI: 6, QP: 1 }, () => appState.currentQueue.value?.id === 6],
    NPQ: [{}, () => hasSent('QDU')],
    QDUR: [{ QI: 7, QNA: 'Airport' }, () => queues.value?.[0].name === 'Airport'],
    GHR: [{}, () => hasSent('GRQ')],
    DSR: [{}, () => hasSent('DS')],
    GR: [{}, () => hasSent('GU')],
    JU: [{ JN: 812, JG: 1e6, PTI: '10:35' }, () => store.activeJob.value?.displayTime === '10:35'],
    FOJOFR: [{ JN: 900 }, () => appState.isOnFojOffer.value === 900],
    JC: [{ JN: 812 }, () => !store.activeJob.value],
    J: [{ JN: 901 }, () => appState.isOnJobOffer.value === 901],
    CSB: [{ SBM: 10 }, () => TestBed.inject(SinBinService).getCurrUserInSinBin()],
    CSO: [{}, () => !appState.isSignedOn.value],
  };
  // Brings the app back to a known state, whatever the last message did to it: a new link, a
  // signed-on driver, the queues 5 and 6, and job 812, which the JU and JC messages name.
  const beginShift = async () => {
    // The last shift may have been ended, and its link with it.
    const link = TestBed.inject(WebsocketService);
    void link.close();
    // Not awaited, since the fake connection is not opened until below. A failed attempt is of no
    // interest here.
    link.connect('wss://fleet/ws/1').catch(() => undefined);
    // Gives the app time to ask for the new connection; until then the latest one would still be
    // that of the last shift.
    await wait(6000);
    connections.latest.reports.opened();
    appState.setDriverStatus({ isSignedOn: true });
    await receive('CFG', kinds['CFG'][0]);
    store.setActiveJob(ActiveJob.init({ id: 812, stops: [{ movementOrdinal: 0, order: 0 }] }));
  };

  // User and session are in place before the startup runs, as they would be for a driver who is
  // already logged in.
  store.setUser({ id: 5 });
  appState.setSession({ jwt: 'token', fleet: { fleetID: 101, fleetName: 'City Cars', fleetURL: '/' } });
  await TestBed.inject(StartupService).onReady();
  appState.markDriverStatusAsInit();

  // Counted up for each message that names a job, so that it is not taken for one already seen.
  let number = 1000;
  // 18 kinds times 14 odd values make 252 shifts with two messages each.
  for (const id of Object.keys(kinds)) {
    for (const odd of nonsense) {
      await beginShift();
      // Each key the app knows gets the same odd value, so whichever field a handler reads, it
      // meets that value.
      const fields = Object.fromEntries(Object.values(wireKeys).map((key) => [key, odd]));
      await receive(id, fields);
      // One that says whom it is about gets further.
      await receive(id, { ...fields, JN: id === 'JU' ? 812 : ++number, JG: ++number, QI: 5 });
    }
  }
  // Lets timers that the odd messages started run out, so that they neither disturb the sound ones
  // nor fail unseen after the test.
  await wait(60_000);
  await beginShift();
  // Collected and not asserted one by one, so a failure names all the kinds that went unheard.
  const unheard: string[] = [];
  // The order of kinds matters, as state is carried from one to the next: CFG sets up the queues
  // that QL and QS change, JU needs the job that JC then ends, and CSO signs the driver off last.
  for (const [id, [fields, isHeard]] of Object.entries(kinds)) {
    // Emptied so that hasSent finds answers to this message and not to an earlier one.
    connections.latest.frames.length = 0;
    await receive(id, fields);
    // Some effects, such as an answer to the office, may come a little after the message itself.
    await wait(1000);
    if (!isHeard()) {
      unheard.push(id);
    }
  }
  expect(unheard).toEqual([]);
  expect(handleError).not.toHaveBeenCalled();
});
