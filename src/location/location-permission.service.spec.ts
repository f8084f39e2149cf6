/*
 * Runs the location permission flow against a fake Android phone and a fake driver. The variables
 * at the top describe both; the fakes read them at each call, so a test can change the phone
 * halfway through. What the driver would see goes into one list, which shows the order of
 * explanations and system requests. The session and the driver status go through AppStateService,
 * whose changes set off the later checks. Each change needs a `settle` before the result is read.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, EMPTY } from 'rxjs';
import { Mock } from 'vitest';

import { AlertOptions, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertTexts } from '../app/alerts/alert-texts.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import english from '../assets/i18n/en.json';
import { FLEET_NAME } from '../backoffice/driver-management-result';
import { AndroidPermissions } from '../platform/android-permissions';
import { AppInfo } from '../platform/app-info';
import { LocationDiagnostics } from '../platform/location-diagnostics';
import { Platform } from '../platform/platform';
import { AlarmMessageService } from '../signon/alarm-message.service';
import { LocationPermissionService } from './location-permission.service';

/**
 * The fakes answer with promises that are already resolved, so their whole chain of callbacks has
 * run before a timer fires. One turn of the timer is therefore enough.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

const all = ['ACCESS_FINE_LOCATION', 'ACCESS_COARSE_LOCATION', 'ACCESS_BACKGROUND_LOCATION'];

describe('LocationPermissionService on Android', () => {
  let granted: string[];
  /** The driver allows what the phone asks for. */
  let isWilling: boolean;
  let androidVersion: number;
  let permissionState: string;
  let isAccurate: boolean;
  /** How the driver closes an alert. */
  let closeRole: string;
  /** Everything the driver saw, in its order. */
  let shown: string[];
  // Null until the disclosure is finished, which sets it to true. The tests tell a flow that
  // stopped early by the null that remains.
  let hasShownBGLocPopup: BehaviorSubject<boolean | null>;
  let inBackground: BehaviorSubject<boolean | null>;
  let sendAlarm: Mock<(text: string) => Promise<void>>;

  beforeEach(() => {
    vi.spyOn(console, 'debug').mockReturnValue();
    // A copy, because the fake `request` pushes into this list and would otherwise change `all`
    // for the tests that follow.
    granted = [...all];
    isWilling = true;
    androidVersion = 13;
    permissionState = 'GRANTED';
    isAccurate = true;
    closeRole = 'confirm';
    shown = [];
    hasShownBGLocPopup = new BehaviorSubject<boolean | null>(null);
    inBackground = new BehaviorSubject<boolean | null>(null);
    sendAlarm = vi.fn(() => Promise.resolve());

    const short = (permission: string) => permission.replace('android.permission.', '');
    // Compares without the prefix: 'android.permission.ACCESS_FINE_LOCATION' is looked up as
    // 'ACCESS_FINE_LOCATION'. One missing permission makes the answer false.
    const areGranted = (...permissions: string[]) =>
      Promise.resolve(permissions.every((permission) => granted.includes(short(permission))));
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: FLEET_NAME, useValue: 'Northern Cars' },
        {
          provide: Platform,
          useValue: { isDevice: true, isAndroid: true, isIos: false, ready: () => Promise.resolve() },
        },
        {
          provide: AndroidPermissions,
          useValue: {
            areGranted,
            request: (...permissions: string[]) => {
              shown.push(`request ${permissions.map(short).join(', ')}`);
              // A refusal adds nothing, so the answer below is then false unless the permissions
              // were there before.
              granted.push(...(isWilling ? permissions.map(short) : []));
              return areGranted(...permissions);
            },
          },
        },
        {
          provide: LocationDiagnostics,
          useValue: {
            grantedState: 'GRANTED',
            // Independent of `granted`: a test that changes one has to set the other itself if the
            // two are to agree.
            permissionState: () => Promise.resolve(permissionState),
            isAccuracyFull: () => Promise.resolve(isAccurate),
          },
        },
        { provide: AppInfo, useValue: { systemVersion: () => Promise.resolve(androidVersion) } },
        {
          provide: AlertPresenterService,
          useValue: {
            ask: ({ header = '', message = '' }: AlertOptions) => {
              const texts = TestBed.inject(AlertTexts);
              shown.push(`${texts.plain(header)}: ${texts.plain(message)}`);
              return Promise.resolve({ role: closeRole });
            },
          },
        },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: AlarmMessageService, useValue: { send: sendAlarm } },
        {
          provide: DeviceStoreService,
          useValue: {
            hasShownBGLocPopup,
            setHasShownBGLocPopup: (hasShown: boolean) => hasShownBGLocPopup.next(hasShown),
            jobHandover: EMPTY,
            devicePreferences: { value: null },
          },
        },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
  });
  afterEach(() => void vi.restoreAllMocks());

  const launch = async () => {
    const service = TestBed.inject(LocationPermissionService);
    service.onReady();
    await settle();
    return service;
  };

  // Version 13 gets the text for 12 and above, the one that ends by asking for the precise
  // position. The `s` flag lets the dot run across line breaks.
  const foreground = expect.stringMatching(
    /^Using Your Location: The Northern Cars Driver app .*Precise\.$/s,
  );
  const foregroundRequest = 'request ACCESS_FINE_LOCATION, ACCESS_COARSE_LOCATION';
  const background = expect.stringMatching(/^Update Location Settings: Allow us .* all the time/);

  // Each row gives the phone and driver, the expected list and the final flag. With the two
  // foreground permissions granted, the first explanation is skipped; a tap on the backdrop then
  // finishes the disclosure without a request, so the flag is true. A refusal of the foreground
  // request returns before that point and leaves null. With everything granted and full accuracy,
  // it finishes without a word.
  it.each([
    [
      'explains and asks step by step',
      { granted: [], isWilling: true, closeRole: 'confirm' },
      [foreground, foregroundRequest, background, 'request ACCESS_BACKGROUND_LOCATION'],
      true,
    ],
    [
      'asks for no more when the driver taps beside it',
      { granted: all.slice(0, 2), isWilling: true, closeRole: 'backdrop' },
      [background],
      true,
    ],
    [
      'stops at a refusal, and starts again at the next launch',
      { granted: [], isWilling: false, closeRole: 'confirm' },
      [foreground, foregroundRequest],
      null,
    ],
    [
      'has nothing to ask where everything is allowed',
      { granted: all, isWilling: true, closeRole: 'confirm' },
      [],
      true,
    ],
  ])('%s', async (_what, driver, expected, isDone) => {
    granted = [...driver.granted];
    ({ isWilling, closeRole } = driver);
    await launch();
    expect(shown).toEqual(expected);
    expect(hasShownBGLocPopup.value).toBe(isDone);
  });

  it('reads what is allowed at login and at each return to the app', async () => {
    permissionState = 'GRANTED_WHEN_IN_USE';
    isAccurate = false;
    const service = await launch();
    const states = () => [service.hasValidLocationPermission.value, service.hasValidLocationAccuracy.value];
    // Both flags are still true although the phone already says otherwise, since nothing has been
    // read before the login.
    expect(states()).toEqual([true, true]);
    TestBed.inject(AppStateService).setSession({ jwt: 'token' });
    await settle();
    expect(states()).toEqual([false, false]);

    inBackground.next(true);
    permissionState = 'GRANTED';
    await settle();
    // Going to the background reads nothing, so the new permission state does not show yet.
    expect(states()).toEqual([false, false]);
    inBackground.next(false);
    await settle();
    // Only the permission was changed in the meantime; the accuracy is read again too and stays
    // false.
    expect(states()).toEqual([true, false]);
  });

  it('lets the position source start when the driver allows all in the settings after a refusal', async () => {
    granted = [];
    isWilling = false;
    await launch();
    expect(hasShownBGLocPopup.value).toBeNull();
    // `permissionState` is still 'GRANTED' from the setup, which plays the driver who allowed
    // everything in the settings. The check at login finds it and finishes the disclosure, though
    // the request at launch was refused.
    TestBed.inject(AppStateService).setSession({ jwt: 'token' });
    await settle();
    expect(hasShownBGLocPopup.value).toBe(true);
  });

  it.each([
    [13, 'GRANTED', true, null],
    [
      11,
      'GRANTED_WHEN_IN_USE',
      true,
      "Invalid Location Permission for background gps usage, needs to be set to 'Allow all the time'",
    ],
    [
      12,
      'GRANTED_WHEN_IN_USE',
      false,
      /^Invalid Location Permission .* follow instructions on Login screen\.$/,
    ],
    [12, 'GRANTED', false, /^Invalid Location Accuracy Permission/],
  ])(
    'tells the control centre at sign-on: Android %s, %s, accurate: %s',
    async (version, state, accurate, alarm) => {
      androidVersion = version;
      permissionState = state;
      isAccurate = accurate;
      await launch();
      TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
      await settle();
      // Null in the table means no alarm at all, otherwise exactly one. In the third row both
      // permission and accuracy are wrong, and only the permission is reported.
      expect(sendAlarm.mock.calls).toEqual(alarm ? [[expect.stringMatching(alarm)]] : []);
    },
  );
});
