/*
 * Runs the app's real position source and status reports against a fake phone, a fake connection
 * and a fake clock, and counts the frames that go out. The set-up starts the services, logs driver
 * 5 in, opens the connection and signs the driver on. A test then plays the server with `receive`,
 * the phone with `drive` and the driver through `appState`, and looks at `sent`. Nothing moves
 * until the clock is advanced, so a `wait` or `drive` has to come between a cause and the check of
 * its effect.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, EMPTY } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverConfig } from '../dispatch/model/driver-config';
import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { FakeConnections } from '../dispatch/socket/testing/fake-connections';
import { MessageFilter, OPEN_CONNECTION, WebsocketService } from '../dispatch/socket/websocket.service';
import type { Fleet } from '../backoffice/model/fleet';
import { DeviceLocation } from '../platform/device-location';
import { SinBinService } from '../sinbin/sin-bin.service';
import { GeoLocationWrapper } from './geo-location-wrapper';
import { LocationProvider } from './location-provider';
import { StatusRequestListenerService } from './status-request-listener.service';
import { FakeDeviceLocation } from './testing/fake-device-location';

const second = 1000;
const minute = 60 * second;

/** The app's position source and its reports, between a phone and a dispatch server that the test plays. */
describe('what the dispatch server is told', () => {
  let connections: FakeConnections;
  let phone: FakeDeviceLocation;
  let appState: AppStateService;
  let showToast: ReturnType<typeof vi.fn>;
  let sinBinExpiry: number | null;
  // One subject for all tests: it keeps the driver of the test before until the login in the
  // set-up replaces it.
  const user = new BehaviorSubject<{ id: number } | null>(null);

  // The async variant also lets promises settle between timers, so `wait(0)` is enough for work
  // that is due now.
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const receive = (frame: string) => connections.latest.reports.received(frame);
  const sent = (id: string) => connections.sent(id);
  const logIn = (driver: number, fleet = 101) => {
    user.next({ id: driver });
    appState.setSession({ taxiNo: '7', jwt: 'token', fleet: { fleetID: fleet } as Fleet });
  };
  /** The phone moves on, and reports it every second. */
  const drive = async (seconds: number, metresPerSecond = 0) => {
    for (let passed = 0; passed < seconds; passed++) {
      await wait(second);
      phone.report(metresPerSecond);
    }
    // Lets whatever the last report set off finish before the test counts frames.
    await wait(0);
  };

  beforeEach(async () => {
    // Comes before the services are created, so that their timers and times are those of the fake
    // clock from the start.
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 12) });
    for (const level of ['debug', 'warn', 'error'] as const) {
      vi.spyOn(console, level).mockReturnValue();
    }
    connections = new FakeConnections();
    phone = new FakeDeviceLocation();
    showToast = vi.fn(() => Promise.resolve());
    sinBinExpiry = null;
    // Only the edges are replaced: network, phone, toasts, translations, sin bin and stored data.
    // `sinBinExpiry` is read at each call, so a test can change it midway. The job 812, its
    // progress 3 and the previous job 811 of driver 5 in fleet 101 return in the expected frames
    // below.
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: OPEN_CONNECTION, useValue: connections.open },
        { provide: MessageFilter, useExisting: DriverStatusProviderService },
        { provide: DeviceLocation, useValue: phone },
        { provide: ErrorAlertController, useValue: { showToast } },
        { provide: TranslateService, useValue: { instant: (key: string) => key } },
        {
          provide: SinBinService,
          useValue: { getCurrUserInSinBin: () => sinBinExpiry && { expirySecs: sinBinExpiry } },
        },
        {
          provide: DeviceStoreService,
          useValue: {
            user,
            activeJob: new BehaviorSubject({
              id: 812,
              progress: { id: 812, progress: 3 },
              currentStop: { latitude: 51.6, longitude: -0.2 },
            }),
            jobHandover: EMPTY,
            previousJob: { value: { id: 811, owner: [5, 101] } },
            devicePreferences: { value: null },
          },
        },
      ],
    });
    appState = TestBed.inject(AppStateService);
    // Both services listen before the login and the sign-on below, so they see these changes
    // happen.
    TestBed.inject(GeoLocationWrapper).onReady();
    TestBed.inject(StatusRequestListenerService).onReady();
    appState.markDriverStatusAsInit();
    logIn(5);
    // Not awaited, as the test itself has to report the connection as opened. The wait in between
    // gives the service time to ask for one.
    void TestBed.inject(WebsocketService).connect('wss://fleet/ws/1');
    await wait(0);
    connections.latest.reports.opened();
    appState.setDriverStatus({ isSignedOn: true });
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  describe('of the position', () => {
    it('is the first position at once, then one after the time or the distance that the fleet asks for', async () => {
      receive('=CFG{"GRF":30,"GRD":200}');
      await wait(0);
      // The coordinates travel as whole millionths of a degree: 51.5 becomes 51500000 and -0.12
      // becomes -120000.
      expect(sent('GU')).toEqual([{ GA: 10, GD: 90, GV: 36, LA: 51500000, LO: -120000, DST: 1026 }]);
      await drive(29);
      expect(sent('GU')).toHaveLength(1);
      await drive(1);
      expect(sent('GU')).toHaveLength(2);
      // 9 s at 20 m/s make 180 m, short of the 200 m asked for. The next second adds 20.1 m, and
      // 200.1 m bring a report long before the 30 s are over.
      await drive(9, 20);
      expect(sent('GU')).toHaveLength(2);
      await drive(1, 20.1);
      expect(sent('GU')).toHaveLength(3);
    });

    it('goes on every 30 s for an hour at the rank, though the phone only speaks when asked', async () => {
      receive('=CFG{"GRF":30,"GRD":200}');
      await drive(3);
      expect(connections.latest.frames).toHaveLength(1);
      const { questions } = phone;
      // From here on the phone reports nothing by itself. An hour has 3600 / 30 = 120 periods,
      // each with one question and one report; with the first report that makes 121. As all frames
      // together are 121 too, nothing else was sent.
      await wait(60 * minute);
      expect(sent('GU')).toHaveLength(121);
      expect(connections.latest.frames).toHaveLength(121);
      expect(phone.questions - questions).toBe(120);
      expect(phone.watches).toBe(1);
    });

    it.each([
      ['forward', 60],
      ['back', -60],
    ])('goes on when the clock is put %s by an hour', async (_how, minutes) => {
      receive('=CFG{"GRF":30,"GRD":200}');
      await drive(3);
      // Moves the date without running the timers, as when somebody sets the phone's clock.
      // `before` is read a second later, so a report caused by the jump itself doesn't count.
      vi.setSystemTime(Date.now() + minutes * minute);
      await drive(1);
      const before = sent('GU').length;
      await drive(60);
      expect(sent('GU')).toHaveLength(before + 2);
      const { questions } = phone;
      // Now the clock jumps the other way, so each case covers both directions, this time with a
      // silent phone: 300 s / 30 s = 10 questions, and 2 + 10 = 12 reports.
      vi.setSystemTime(Date.now() - minutes * minute);
      await wait(5 * minute);
      expect(phone.questions - questions).toBe(10);
      expect(sent('GU')).toHaveLength(before + 12);
    });

    it('asks no phone that speaks by itself', async () => {
      receive('=CFG{"GRF":30,"GRD":200}');
      await drive(3);
      const { questions } = phone;
      await drive(5 * 60);
      // 300 s / 30 s = 10 reports and the first one. The phone's own positions come often enough
      // that no question is needed.
      expect(sent('GU')).toHaveLength(11);
      expect(phone.questions).toBe(questions);
    });

    it('ends with the sign-off, and the phone rests', async () => {
      receive('=CFG{"GRF":30,"GRD":200}');
      await drive(5);
      appState.setDriverStatus({ isSignedOn: false });
      const { questions } = phone;
      // 120 s at 100 m/s would exceed both the 30 s and the 200 m many times over, so a source
      // still at work would show up in the count.
      await drive(120, 100);
      expect(sent('GU')).toHaveLength(1);
      expect(phone.questions).toBe(questions);
      expect(phone.running).toBe(0);
    });

    it.each([
      ['the fleet', [], false, 30],
      ['the job at hand', ['=J{"GRF":20,"GRD":900}'], true, 20],
      ['no job while the driver is on none', ['=J{"GRF":20,"GRD":900}'], false, 30],
      ['the fleet on a job without settings', ['=J{"GRF":20,"GRD":900}', '=JU{}'], true, 30],
      ['the control centre before all', ['=J{"GRF":20,"GRD":900}', '=TP{"GRF":10,"GRD":900}'], true, 5],
      [
        'a control centre that has seen enough no more',
        ['=TP{"GRF":10,"GRD":900}', '=TP{"GRF":3}'],
        true,
        30,
      ],
    ])('follows the wish of %s', async (_whose, frames, isOnDespatchedJob, period) => {
      // The fleet's wish is there first in each case, as the one to fall back on. The phone stands
      // still, so the 900 m play no part and the period alone decides.
      receive('=CFG{"GRF":30,"GRD":900}');
      frames.forEach(receive);
      appState.setDriverStatus({ isOnDespatchedJob });
      await drive(3);
      const before = sent('GU').length;
      await drive(60);
      // A period of 30 s gives 2 reports, 20 s gives 3 and 5 s gives 12. The 5 s come from the 10
      // that the control centre asked for: 10 * trunc(15 / 10) - 5. Its later wish for 3 s without
      // a distance comes to nothing and ends the following.
      expect(sent('GU')).toHaveLength(before + 60 / period);
    });

    it.each([
      ['goes on after a new login', 5, 101, 5],
      ['ends with the login of another driver', 6, 101, 30],
      ['ends with the login to another fleet', 5, 102, 30],
    ])('follows the control centre, which %s', async (_what, driver, fleet, period) => {
      // Sent before the sign-off, while the fleet's 30 s arrive after the new login. A period of 5
      // s afterwards can thus only be the control centre's wish living on.
      receive('=TP{"GRF":10,"GRD":900}');
      appState.setDriverStatus({ isSignedOn: false });
      appState.clearSession();
      logIn(driver, fleet);
      appState.setDriverStatus({ isSignedOn: true });
      receive('=CFG{"GRF":30,"GRD":900}');
      await drive(3);
      const before = sent('GU').length;
      await drive(60);
      expect(sent('GU')).toHaveLength(before + 60 / period);
    });

    it('asks the phone every 10 s where the fleet names a distance alone', async () => {
      receive('=CFG{"GRD":200}');
      await wait(0);
      const { questions } = phone;
      // Without a period from the fleet, a silent phone is asked 60 / 10 = 6 times a minute.
      await wait(minute);
      expect(phone.questions - questions).toBe(6);
    });

    it('goes to the tracking server of the fleet too, if there is one', async () => {
      const driverConfig = { trackingServerUrl: 'track.example', remoteSiteID: 3 } as DriverConfig;
      receive('=CFG{"GRF":30,"GRD":200}');
      // Adds to the session of the login: the request below still carries its token and its taxi
      // number.
      appState.setSession({ driverConfig, trackingID: 55, driverName: 'B12' });
      await wait(0);
      // `expectOne` fails unless exactly one request has gone to this address.
      const { request } = TestBed.inject(HttpTestingController).expectOne(
        'https://track.example/hubtrack?zorvtrack',
      );
      expect(request.headers.get('Authorization')).toBe('bearer token');
      expect(request.body).toEqual({
        latitude: 51.5,
        longitude: -0.12,
        velocity: 36,
        direction: 90,
        driverStatus: 1026,
        currentTime: Date.UTC(2025, 5, 1, 12) / second,
        remoteSiteID: 3,
        taxiID: '7',
        trackingID: 55,
        badgeID: 'B12',
        jobID: 812,
        destinationLatitude: 51.6,
        destinationLongitude: -0.2,
      });
      // The dispatch server still gets its own report; the tracking server doesn't take its place.
      expect(sent('GU')).toHaveLength(1);
    });
  });

  describe('of the driver', () => {
    const status = { TN: '7', JN: 812, JP: 3, PJN: 811 };

    it('is one status for each request', async () => {
      receive('=DSR{}');
      await wait(0);
      // The list has to match as a whole, so a second status would fail here even if its content
      // were right.
      expect(sent('DS')).toEqual([expect.objectContaining({ ...status, LA: 51500000, DST: 1026 })]);
    });

    it('names no job of another driver', async () => {
      // The previous job belongs to driver 5 in fleet 101, so its number must be missing for
      // driver 6.
      logIn(6);
      receive('=DSR{}');
      await wait(0);
      expect(sent('DS')).toEqual([expect.not.objectContaining({ PJN: 811 })]);
    });

    it('is each state that is to be reported, also when nothing else about it is new', async () => {
      appState.setDriverStatus({ notify: true });
      appState.setDriverStatus({ wantsBookingOn: true });
      // Both changes happen before any time passes, and one status is expected for the two
      // together.
      await wait(0);
      expect(sent('DS')).toHaveLength(1);
    });

    it('waits until the offer on the screen is answered', async () => {
      appState.setIsOnJobOffer(813);
      appState.setDriverStatus({ wantsBookingOn: true, notify: true });
      await wait(0);
      expect(sent('DS')).toHaveLength(0);
      appState.setIsOnJobOffer(0);
      // Ending the offer a second time must not send the held status again.
      appState.setIsOnJobOffer(0);
      await wait(0);
      expect(sent('DS')).toEqual([expect.objectContaining({ DST: 5122 })]);
    });

    it('is not forgotten during an offer while an earlier one still waits for a position', async () => {
      const position = new Promise<null>((resolve) => setTimeout(() => resolve(null), 3 * second));
      // Only the first question for a position takes 3 s; later ones go to the real method.
      // LocationProvider is GeoLocationWrapper under another name, so the spy sits on the instance
      // that the set-up started.
      vi.spyOn(TestBed.inject(LocationProvider), 'getCurrentPosition').mockReturnValueOnce(position);
      receive('=DSR{}');
      appState.setIsOnJobOffer(813);
      appState.setDriverStatus({ wantsBookingOn: true, notify: true });
      await wait(4 * second);
      // After 4 s the slow position is there and the server's request is answered. The driver's
      // own change is still held back by the offer and follows when that ends, as the second
      // status.
      expect(sent('DS')).toHaveLength(1);
      appState.setIsOnJobOffer(0);
      await wait(0);
      expect(sent('DS')).toHaveLength(2);
    });

    it('tells that the sin bin goes on when a street hire ends', async () => {
      appState.setDriverStatus({ isOnFlagDownJob: true });
      appState.setDriverStatus({ isOnFlagDownJob: false });
      // The first street hire ran without a sin bin, the second has one. The zero below covers the
      // whole first hire and the start of the second; only the end of the second sends a status.
      sinBinExpiry = 1234;
      appState.setDriverStatus({ isOnFlagDownJob: true });
      await wait(0);
      expect(sent('DS')).toHaveLength(0);
      appState.setDriverStatus({ isOnFlagDownJob: false });
      await wait(0);
      expect(sent('DS')).toEqual([expect.objectContaining({ SBE: 1234 })]);
    });

    it('shows the driver when a change could not be reported', async () => {
      connections.latest.end({ type: 'close' });
      await wait(0);
      // The server asks on a closed connection: the answer can't go out, but the driver isn't
      // bothered with it. The toast is for a change that was to be notified.
      receive('=DSR{}');
      await wait(0);
      expect(showToast).not.toHaveBeenCalled();
      appState.setDriverStatus({ notify: true });
      await wait(0);
      expect(showToast).toHaveBeenCalledOnce();
    });
  });
});
