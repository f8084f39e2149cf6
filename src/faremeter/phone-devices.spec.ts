/*
 * Checks how the app's services deal with the phone around the meter: a floating widget that shows
 * the fare, the driver's permission for it, and a meter box connected over Bluetooth. The platform
 * side is replaced by mocks and subjects, so a test pushes a state in and then looks at the calls
 * that came out. Much of the work goes through promises, which is why the helpers wait for
 * `settled` before anything is expected.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, Observable, Subject } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { BluetoothPermissionService } from '../app/device/bluetooth-permission.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { FlagDownService } from '../jobs/flag-down.service';
import { ActiveJob } from '../jobs/model/active-job';
import { FareMeterWidget } from '../platform/fare-meter-widget';
import { BoxEvent, OndrelBluetoothService } from '../platform/ondrel-bluetooth.service';
import { Platform } from '../platform/platform';
import { BluetoothMeterService } from './bluetooth-meter.service';
import { FareMeterOverlayService } from './fare-meter-overlay.service';
import { FareMeterService } from './fare-meter.service';
import { FloatingWidgetPermissionService } from './floating-widget-permission.service';
import { FareMeterRunState, idleReading } from './model/fare-meter-reading';

const { IDLE, RUNNING, STOPPED } = FareMeterRunState;
const android = { provide: Platform, useValue: { isDevice: true, isAndroid: true, isIos: false } };
/**
 * A timer fires after the promise callbacks that are already queued, and after those that they
 * queue in turn, so chains of resolved mocks have run by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

describe('the fare over other apps', () => {
  const inBackground = new BehaviorSubject<boolean | null>(null);
  const reading = new BehaviorSubject(idleReading);
  // A new set for each test, so neither counted calls nor answers queued with `Once` reach the
  // next one. By default the permission is there and the version is recent enough.
  const newWidget = () => ({
    open: vi.fn(() => Promise.resolve()),
    update: vi.fn((_values: { farePrice: number }) => Promise.resolve()),
    close: vi.fn(() => Promise.resolve()),
    hasPermission: vi.fn(() => Promise.resolve(true)),
    requestPermission: vi.fn(() => Promise.resolve()),
    androidOSVersion: vi.fn(() => Promise.resolve(30)),
  });
  let widget: ReturnType<typeof newWidget>;
  const read = (runState: FareMeterRunState, price: number) => {
    reading.next({ ...idleReading, runState, price });
    return settled();
  };
  const hide = (isHidden: boolean) => {
    inBackground.next(isHidden);
    return settled();
  };
  // The amounts in the order in which the widget got them.
  const prices = () => widget.update.mock.calls.map(([{ farePrice }]) => farePrice);

  beforeEach(() => {
    // Has to come before the module is configured, which takes the object that `widget` holds at
    // that moment.
    widget = newWidget();
    vi.spyOn(console, 'warn').mockReturnValue();
    reading.next(idleReading);
    inBackground.next(null);
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        android,
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: FareMeterService, useValue: { reading } },
        { provide: FareMeterWidget, useValue: widget },
      ],
    });
  });

  // Opening shows the amount read before, 3, without waiting for a new reading. A stopped meter
  // still updates the widget; coming back to the app or an idle meter closes it.
  it('stands there while the meter runs unseen, to the last amount', async () => {
    TestBed.inject(FareMeterOverlayService).followMeter();
    await read(RUNNING, 3);
    expect(widget.open).not.toHaveBeenCalled();
    await hide(true);
    await read(RUNNING, 4);
    await read(STOPPED, 5);
    expect(widget.open).toHaveBeenCalledOnce();
    expect(prices()).toEqual([3, 4, 5]);

    // Forgets earlier calls, so that the counts below start here.
    widget.close.mockClear();
    await hide(false);
    expect(widget.close).toHaveBeenCalledOnce();
    await read(RUNNING, 6);
    await hide(true);
    await read(IDLE, 0);
    expect(widget.close).toHaveBeenCalledTimes(2);
  });

  // The obstacles are functions because `widget` doesn't exist yet when the table is built. Each
  // holds for one call, so the second time in the background succeeds. The number is how often
  // `open` was called by the first attempt: it is reached only where permission and version allow
  // it.
  it.each<[string, () => void, number]>([
    ['without the permission', () => widget.hasPermission.mockResolvedValueOnce(false), 0],
    ['on an old phone', () => widget.androidOSVersion.mockResolvedValueOnce(22), 0],
    ['when it does not open', () => widget.open.mockRejectedValueOnce(new Error('no window')), 1],
  ])('shows nothing %s, and tries again the next time', async (_, happen, opened) => {
    happen();
    TestBed.inject(FareMeterOverlayService).followMeter();
    await hide(true);
    await read(RUNNING, 3);
    expect(widget.open).toHaveBeenCalledTimes(opened);
    expect(prices()).toEqual([]);
    await hide(false);
    await hide(true);
    expect(prices()).toEqual([3]);
  });

  // After the name come the permission, the version, how the alert was closed, the texts shown and
  // what is stored. Closing it by the backdrop counts as an answer just as confirming does; a job
  // offer leaves null, so the question is still open.
  it.each([
    ['asks no driver who has allowed it', true, 30, undefined, [], null],
    ['asks nobody on an old phone', false, 22, undefined, [], null],
    ['leads to the setting', false, 29, 'confirm', ['disclosureDescription'], true],
    ['names the app where there is a list', false, 30, 'backdrop', ['disclosureDescriptionApi30'], true],
    [
      'asks again at the next start when an offer came',
      false,
      30,
      'job-offer',
      ['disclosureDescriptionApi30'],
      null,
    ],
  ])('%s', async (_, hasPermission, version, role, messages, isAnswered) => {
    widget.hasPermission.mockResolvedValueOnce(hasPermission);
    widget.androidOSVersion.mockResolvedValueOnce(version);
    const ask = vi.fn((_alert: { message: string }) => Promise.resolve({ role }));
    // Providers can be overridden only until the first `inject` creates the injector.
    TestBed.overrideProvider(AlertPresenterService, { useValue: { ask } });
    const store = TestBed.inject(DeviceStoreService);
    store.setHasShownBGLocPopup(true);
    TestBed.inject(FloatingWidgetPermissionService).onReady();
    await settled();
    // Compares the last part of the translation key, whatever path stands before it.
    expect(ask.mock.calls.map(([{ message }]) => message.split('.').at(-1))).toEqual(messages);
    expect(store.hasShownDrawOverAppsPopup.value).toBe(isAnswered);
    expect(widget.requestPermission).toHaveBeenCalledTimes(role === 'confirm' ? 1 : 0);
  });
});

describe('the meter box in the car', () => {
  const connections: unknown[][] = [];
  let events: Subject<BoxEvent>;
  let isConnected: boolean;
  const sendFlagDown = vi.fn();
  const showToast = vi.fn();
  let appState: AppStateService;

  beforeEach(() => {
    vi.clearAllMocks();
    connections.length = 0;
    // Records a connection when somebody subscribes, not when `connect` is called. Each
    // subscription gets its own `events`, and ending it clears `isConnected`.
    const connect = (...options: unknown[]) =>
      new Observable<BoxEvent>((subscriber) => {
        connections.push(options);
        events = new Subject();
        isConnected = true;
        events.subscribe(subscriber);
        return () => (isConnected = false);
      });
    TestBed.configureTestingModule({
      providers: [
        { provide: OndrelBluetoothService, useValue: { connect } },
        {
          provide: BluetoothPermissionService,
          useValue: { hasRequiredPermissions: () => Promise.resolve(true) },
        },
        { provide: FlagDownService, useValue: { sendFlagDown } },
        { provide: ErrorAlertController, useValue: { showToast } },
      ],
    });
    appState = TestBed.inject(AppStateService);
    TestBed.inject(BluetoothMeterService).onReady();
  });

  // Signs on first and lets the settings follow, as two equal sessions: the second must not lead
  // to another connection.
  const signOn = async (hasSimpleTaximeter: string) => {
    appState.setDriverStatus({ isSignedOn: true });
    await settled();
    const config = DriverConfig.init(Object.assign(new WsMsg.Config(), { hasSimpleTaximeter }));
    appState.setSession({ driverConfig: config });
    appState.setSession({ driverConfig: config });
    await settled();
  };

  it('is connected for the shift, once its settings have come', async () => {
    await signOn('Y');
    expect(connections).toEqual([['KELVO', 5000]]);
    appState.setDriverStatus({ isSignedOn: false });
    expect(isConnected).toBe(false);
    // Takes the old settings away, or the 'Y' would still be in force at the next sign-on, before
    // the 'N' arrives.
    appState.setSession({ driverConfig: null });
    await signOn('N');
    expect(connections).toHaveLength(1);
  });

  // The numbers count the calls for a new flag-down, for advancing the job and for an error
  // message. Only '0' depends on the job: without one it starts a flag-down, with one it advances
  // the job as '1' does. An unknown result such as '2' does nothing.
  it.each([
    ['0', false, [1, 0, 0]],
    ['0', true, [0, 1, 0]],
    ['1', false, [0, 1, 0]],
    ['1', true, [0, 1, 0]],
    ['ERROR', true, [0, 0, 1]],
    ['2', true, [0, 0, 0]],
  ])('says %s, with a job: %s', async (result, hasJob, calls) => {
    await signOn('Y');
    if (hasJob) {
      TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({ id: 7 }));
    }
    const advance = vi.fn();
    // The stream also gives values that ask for nothing; those are not counted.
    appState.shouldAdvanceJobStateFromKelvoBox.subscribe((isAsked) => isAsked && advance());
    // `events` exists only once `signOn` has led to a connection.
    events.next({ result });
    expect([sendFlagDown, advance, showToast].map((call) => call.mock.calls.length)).toEqual(calls);
  });
});
