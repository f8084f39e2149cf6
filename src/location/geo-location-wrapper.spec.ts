import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, defer, EMPTY, Subject } from 'rxjs';
import { Mock } from 'vitest';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import { BackgroundLocation, BackgroundReport } from '../platform/background-location';
import { DeviceLocation } from '../platform/device-location';
import { Platform } from '../platform/platform';
import { GeoLocationWrapper } from './geo-location-wrapper';
import { LocationEventFilter } from './location-provider';
import { LocationFix, PositionError, PositionWatchMode } from './model/location-fix';
import { FakeDeviceLocation } from './testing/fake-device-location';

const { RAW, ANY_EVENT, VALID_ONLY } = LocationEventFilter;
const second = 1000;
const minute = 60 * second;
const exact = { enableHighAccuracy: true };

describe('GeoLocationWrapper', () => {
  let source: GeoLocationWrapper;
  let appState: AppStateService;
  let phone: FakeDeviceLocation;
  let inBackground: BehaviorSubject<boolean | null>;
  let hasShownBGLocPopup: BehaviorSubject<boolean | null>;
  let backgroundReports: Subject<BackgroundReport>;
  /** What the background service answers to a question: whether the position is simulated. */
  let isSimulated: Mock<() => Promise<{ simulated: boolean }>>;
  let showToast: Mock<() => Promise<void>>;

  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const listen = (events?: LocationEventFilter) => {
    const fixes: (LocationFix | null)[] = [];
    const subscription = source.watchPosition(events).subscribe((fix) => fixes.push(fix));
    return { fixes, stop: () => subscription.unsubscribe() };
  };
  const backgroundPosition = (simulated: boolean): BackgroundReport => ({
    position: {
      latitude: 52,
      longitude: 0,
      accuracy: 5,
      altitude: null,
      altitudeAccuracy: null,
      bearing: null,
      speed: null,
      time: Date.now() / second,
      simulated,
    },
  });

  beforeEach(() => {
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 12) });
    for (const level of ['debug', 'warn', 'error'] as const) {
      vi.spyOn(console, level).mockReturnValue();
    }
    varyEnvironment({ enableMockGPS: false });
    phone = new FakeDeviceLocation();
    inBackground = new BehaviorSubject<boolean | null>(null);
    hasShownBGLocPopup = new BehaviorSubject<boolean | null>(true);
    backgroundReports = new Subject();
    isSimulated = vi.fn(() => Promise.resolve({ simulated: false }));
    showToast = vi.fn(() => Promise.resolve());
    TestBed.configureTestingModule({
      providers: [
        {
          provide: Platform,
          useValue: { isDevice: true, isAndroid: true, isIos: false, ready: () => Promise.resolve() },
        },
        { provide: DeviceLocation, useValue: phone },
        {
          provide: BackgroundLocation,
          useValue: { watch: () => backgroundReports, getCurrentPosition: isSimulated },
        },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        {
          provide: DeviceStoreService,
          useValue: { hasShownBGLocPopup, jobHandover: EMPTY, devicePreferences: { value: null } },
        },
        { provide: ErrorAlertController, useValue: { showToast } },
        { provide: TranslateService, useValue: { instant: (key: string) => key } },
      ],
    });
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  const launch = async () => {
    source = TestBed.inject(GeoLocationWrapper);
    appState = TestBed.inject(AppStateService);
    source.onReady();
    await wait(0);
  };

  it('asks an Android phone for nothing before the driver has heard why', async () => {
    hasShownBGLocPopup.next(null);
    await launch();
    listen();
    await wait(minute);
    expect([phone.questions, phone.watches, isSimulated.mock.calls.length]).toEqual([0, 0, 0]);
    hasShownBGLocPopup.next(true);
    await wait(3 * second);
    expect([phone.questions, phone.watches, isSimulated.mock.calls.length]).toEqual([1, 1, 1]);
  });

  it('lets the phone watch for one and all, and for 30 s after the last has left', async () => {
    await launch();
    expect(phone.watches).toBe(0);
    const first = listen();
    const other = listen(VALID_ONLY);
    first.stop();
    other.stop();
    await wait(29 * second);
    listen().stop();
    await wait(29 * second);
    expect([phone.watches, phone.running]).toEqual([1, 1]);
    await wait(second);
    expect(phone.running).toBe(0);
  });

  it('looks anew after a rest, in which the driver may have gone far', async () => {
    await launch();
    await wait(10 * minute);
    phone.latitude = 51.6;
    const asked = source.getCurrentPosition(VALID_ONLY, { timeout: 5000 });
    await wait(0);
    expect(await asked).toMatchObject({ latitude: 51.6 });
  });

  it('gives every position to some and only the trusted ones to others', async () => {
    await launch();
    const all = listen();
    const valid = listen(VALID_ONLY);
    phone.report();
    phone.report();
    phone.report(0, { altitude: 9000 });
    expect(all.fixes).toHaveLength(4);
    // The first, which the app starts with, has to do until the phone can be trusted.
    expect(valid.fixes).toHaveLength(2);
    expect(source.isGPSHealthy()).toBe(false);
  });

  it('tries a watch that fails again, at ever longer intervals', async () => {
    await launch();
    const errors: PositionError[] = [];
    source.errors.subscribe((error) => errors.push(error));
    phone.isForbidden = true;
    const { fixes } = listen();
    const starts: number[] = [];
    for (let seconds = 0; seconds <= 121; seconds++) {
      starts[phone.watches - 1] ??= seconds;
      await wait(second);
    }
    expect(starts).toEqual([0, 1, 3, 7, 15, 31, 61, 91, 121]);
    expect(errors).toHaveLength(9);
    expect(fixes.at(-1)).toBeNull();

    phone.isForbidden = false;
    await wait(30 * second);
    phone.report();
    expect(fixes.at(-1)).toMatchObject({ provider: PositionWatchMode.FG_WATCH });
  });

  describe('asked for a single position', () => {
    it('gives the one at hand, and waits no longer than it is told to for a first one', async () => {
      phone.isForbidden = true;
      await launch();
      const outcomes: string[] = [];
      const ask = (name: string, ...options: Parameters<GeoLocationWrapper['getCurrentPosition']>) =>
        void source.getCurrentPosition(...options).then(
          (fix) => outcomes.push(`${name}: ${fix && 'fix'}`),
          ({ name: error }: Error) => outcomes.push(`${name}: ${error}`),
        );
      ask('short');
      ask('long', VALID_ONLY, { timeout: 5000 });
      await wait(500);
      expect(outcomes).toEqual(['short: null']);
      await wait(4500);
      expect(outcomes).toEqual(['short: null', 'long: TimeoutError']);

      phone.isForbidden = false;
      await source.getCurrentPosition(RAW, exact);
      await wait(2000);
      ask('any');
      ask('new', ANY_EVENT, { timeout: 100, maximumAge: 1000 });
      await wait(100);
      expect(outcomes.slice(2)).toEqual(['any: fix', 'new: TimeoutError']);
    });

    it('passes what it asks the phone on to all listeners, and to the strict ones if it is exact', async () => {
      await launch();
      const all = listen();
      const valid = listen(VALID_ONLY);
      for (const options of [exact, exact, exact, {}]) {
        await wait(second);
        await source.getCurrentPosition(RAW, options);
      }
      expect(all.fixes).toHaveLength(5);
      expect(valid.fixes).toHaveLength(3);
      expect(valid.fixes.at(-1)).toMatchObject({ provider: PositionWatchMode.FG_GET, opts: exact });
    });
  });

  it('follows the background service behind another app, while the driver is signed on', async () => {
    await launch();
    const { fixes } = listen();
    inBackground.next(true);
    expect(phone.running).toBe(0);
    backgroundReports.next(backgroundPosition(false));
    expect(fixes).toHaveLength(1);
    appState.setDriverStatus({ isSignedOn: true });
    backgroundReports.next(backgroundPosition(false));
    expect(fixes.at(-1)).toMatchObject({ provider: PositionWatchMode.BG_WATCH, date: Date.now() });

    backgroundReports.next({ failure: { code: 'NOT_AUTHORIZED', message: 'Permission denied.' } });
    expect(fixes.at(-1)).toBeNull();
    await wait(second);
    backgroundReports.next(backgroundPosition(false));
    expect(fixes.at(-1)).toMatchObject({ latitude: 52 });
  });

  it('asks the phone anew for positions behind other apps once the driver may have allowed them', async () => {
    await launch();
    let watches = 0;
    const counted = defer(() => (watches++, backgroundReports));
    vi.spyOn(TestBed.inject(BackgroundLocation), 'watch').mockReturnValue(counted);
    appState.setDriverStatus({ isSignedOn: true });
    const visitSettings = () => [true, false].forEach((isAway) => inBackground.next(isAway));
    visitSettings();
    expect(watches).toBe(1);
    backgroundReports.next({ failure: { code: 'NOT_AUTHORIZED', message: 'Permission denied.' } });
    expect(watches).toBe(1);
    visitSettings();
    visitSettings();
    expect(watches).toBe(2);
  });

  describe('on a phone that mocks its position', () => {
    beforeEach(async () => {
      await launch();
      appState.setDriverStatus({ isSignedOn: true });
    });

    it('knows none until the phone is honest again, and tells the driver once', async () => {
      const all = listen();
      const valid = listen(VALID_ONLY);
      phone.report();
      phone.report();
      expect(source.isGPSHealthy()).toBe(true);

      backgroundReports.next(backgroundPosition(true));
      backgroundReports.next(backgroundPosition(true));
      phone.report();
      const { questions } = phone;
      expect(await source.getCurrentPosition()).toBeNull();
      expect(await source.getCurrentPosition(RAW, exact)).toBeNull();
      expect(phone.questions).toBe(questions);
      expect([all.fixes.at(-1), valid.fixes.at(-1), listen(VALID_ONLY).fixes.at(-1)]).toEqual([
        null,
        null,
        null,
      ]);
      expect(source.isGPSHealthy()).toBe(false);
      expect(showToast).toHaveBeenCalledOnce();

      backgroundReports.next(backgroundPosition(false));
      phone.report();
      expect(valid.fixes.at(-1)).toMatchObject({ latitude: 51.5 });
    });

    it('works with it in a build that allows that', async () => {
      varyEnvironment({ enableMockGPS: true });
      const { fixes } = listen();
      backgroundReports.next(backgroundPosition(true));
      phone.report();
      expect(fixes.at(-1)).not.toBeNull();
      expect(await source.getCurrentPosition(RAW, exact)).not.toBeNull();
      expect(showToast).not.toHaveBeenCalled();
    });
  });

  describe('checking for mocked positions', () => {
    it('asks again 3 s after each answer, and rests while nobody works with the app', async () => {
      await launch();
      const reports: boolean[] = [];
      source.isDeviceReportingMockLocationsObservable.subscribe((isMocked) => reports.push(isMocked));
      isSimulated.mockResolvedValueOnce({ simulated: true });
      await wait(9 * second);
      expect(reports).toEqual([true, false, false]);
      inBackground.next(true);
      await wait(minute);
      expect(reports).toHaveLength(3);
      appState.setDriverStatus({ isSignedOn: true });
      await wait(0);
      expect(reports).toHaveLength(4);
    });

    it('takes a phone that does not answer for what it was, and asks again', async () => {
      await launch();
      isSimulated.mockResolvedValueOnce({ simulated: true });
      await expect(source.isMockGPSEnabled(second)).resolves.toBe(true);
      isSimulated.mockRejectedValueOnce(new Error('Too late'));
      await expect(source.isMockGPSEnabled(second)).resolves.toBe(false);
      expect(await source.getCurrentPosition()).toBeNull();
      await wait(3 * second);
      expect(await source.getCurrentPosition()).not.toBeNull();
    });
  });
});
