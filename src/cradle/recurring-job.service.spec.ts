import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import { AlertOptions, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertText, AlertTexts } from '../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import english from '../assets/i18n/en.json';
import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { DriverConfig } from '../dispatch/model/driver-config';
import { ActiveJob } from '../jobs/model/active-job';
import { FlagDownService } from '../jobs/flag-down.service';
import { Battery } from '../platform/battery';
import { LocalNotices } from '../platform/local-notices';
import { QueueListItem } from '../queues/model/queue-list-item';
import { RecurringJobService } from './recurring-job.service';

const second = 1000;
const [walking, driving] = [1.3, 4.5];

describe('RecurringJobService', () => {
  const battery = new BehaviorSubject({ isPlugged: false });
  const inBackground = new BehaviorSubject(false);
  let velocity: number | undefined;
  let appState: AppStateService;
  /** The alerts that are open. */
  let open: { message: unknown; header: AlertText; close: (role?: string) => void }[];

  const show = vi.fn(({ header = '', message, until }: AlertOptions) => {
    let close: (role?: string) => void = () => undefined;
    const closed = new Promise((resolve) => {
      close = (role) => {
        open = open.filter((other) => other !== alert);
        resolve({ role });
      };
    });
    const alert = { header, message, closed, close, setHeader: (text: AlertText) => (alert.header = text) };
    open.push(alert);
    // The page draws nothing behind another app, be it to close an alert.
    until?.subscribe(() => !inBackground.value && close());
    return Promise.resolve(alert);
  });
  const showAlert = vi.fn((..._texts: unknown[]) => Promise.resolve());
  const notices = vi.fn((_notice: { text: string }) => Promise.resolve());
  const geoposition = vi.fn(() => Promise.resolve(velocity === undefined ? null : { velocity }));
  /** As far as the driver's state shows it. */
  const sendFlagDown = vi.fn(() => {
    TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({ isFlagDownJob: true }));
    appState.setDriverStatus({ isOnFlagDownJob: true, wantsBookingOn: false });
    return Promise.resolve();
  });

  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const header = () => TestBed.inject(AlertTexts).plain(open[0]?.header);
  const answer = async (role: string) => {
    open[0].close(role);
    await wait(0);
  };
  const queue = { id: 4, name: 'Station' } as QueueListItem;
  const signOn = (config: Partial<DriverConfig>) => {
    appState.setSession({ driverConfig: config as DriverConfig });
    appState.setDriverStatus({ isSignedOn: true, wantsBookingOn: true });
    appState.setCurrentQueue(queue);
  };
  const asking = { canFlagDown: true, monitorChargingStatusForStreetHires: true };

  beforeEach(() => {
    vi.useFakeTimers({ now: 0 });
    vi.clearAllMocks();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    battery.next({ isPlugged: false });
    inBackground.next(false);
    velocity = walking;
    open = [];
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: Battery, useValue: { status: battery } },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: AlertPresenterService, useValue: { show } },
        { provide: ErrorAlertController, useValue: { showAlert } },
        { provide: AlertSoundService, useValue: { play: vi.fn(), stop: vi.fn() } },
        { provide: LocalNotices, useValue: { show: notices } },
        {
          provide: DriverStatusProviderService,
          useValue: Object.defineProperty({}, 'geoposition', { get: geoposition }),
        },
        { provide: FlagDownService, useValue: { sendFlagDown } },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
    appState = TestBed.inject(AppStateService);
    TestBed.inject(RecurringJobService).onReady();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it.each<[string, () => void]>([
    ['the phone is on charge', () => battery.next({ isPlugged: true })],
    ['the driver is on no queue', () => appState.setCurrentQueue(null)],
    ['the driver has an offer', () => appState.setIsOnJobOffer(7)],
    ['the driver has a job', () => appState.setDriverStatus({ isOnDespatchedJob: true })],
    ['the fleet does not care', () => signOn({ canFlagDown: true })],
    ['the shift is over', () => appState.setSession({ driverConfig: null })],
  ])('sleeps while %s', async (_what, arrange) => {
    signOn({ ...asking, bookOffOutOfCradle: true });
    expect(vi.getTimerCount()).toBe(1);
    arrange();
    expect(vi.getTimerCount()).toBe(0);
    await wait(60 * second);
    expect(show).not.toHaveBeenCalled();
  });

  describe('where the fleet asks for street hires', () => {
    beforeEach(async () => {
      signOn(asking);
      await wait(5 * second);
      expect(header()).toBe('Auto-Respond in 30s');
    });

    it.each([
      ['leaving', walking, 0],
      ['leaving', undefined, 0],
      ['leaving', driving, 1],
      ['streetHire', walking, 1],
      ['job-offer', driving, 0],
    ])('takes "%s" at %s m/s for %i street hires', async (role, speed, hires) => {
      velocity = speed;
      await answer(role);
      expect(sendFlagDown).toHaveBeenCalledTimes(hires);
    });

    it('takes no answer for an empty vehicle, until it drives or the phone is back', async () => {
      await wait(12 * second);
      expect(header()).toBe('Auto-Respond in 18s');
      await wait(18 * second);
      expect(open).toEqual([]);
      await wait(60 * second);
      expect(show).toHaveBeenCalledOnce();
      battery.next({ isPlugged: true });
      battery.next({ isPlugged: false });
      await wait(5 * second);
      expect(show).toHaveBeenCalledTimes(2);

      await answer('leaving');
      velocity = driving;
      await wait(5 * second);
      expect(sendFlagDown).toHaveBeenCalledOnce();
    });
  });

  it('waits for a driver who looks at another app', async () => {
    signOn(asking);
    inBackground.next(true);
    await wait(5 * second + 12 * second);
    inBackground.next(false);
    await wait(0);
    expect(header()).toBe('Auto-Respond in 18s');
    await answer('job-offer');

    inBackground.next(true);
    await wait(60 * second);
    inBackground.next(false);
    await wait(60 * second);
    expect(show).toHaveBeenCalledOnce();
  });

  it('takes no answer for an empty vehicle, also when the driver has turned to another app', async () => {
    signOn(asking);
    await wait(5 * second);
    expect(open).toHaveLength(1);
    inBackground.next(true);
    await wait(30 * second);
    velocity = driving;
    await wait(5 * second);
    expect(sendFlagDown).toHaveBeenCalledOnce();
  });

  it('tells of a street hire until the driver looks, and only of a real one', async () => {
    const count = () => notices.mock.calls.length;
    signOn(asking);
    inBackground.next(true);
    velocity = driving;
    sendFlagDown.mockImplementationOnce(() => Promise.resolve());
    await wait(40 * second);
    expect(sendFlagDown).toHaveBeenCalledOnce();
    expect(count()).toBe(0);

    await wait(41 * second);
    expect(sendFlagDown).toHaveBeenCalledTimes(2);
    expect(notices.mock.calls[0][0].text).toBe('You appear to be driving, converting to Streethire.');
    const first = count();
    await wait(30 * second);
    expect(count()).toBe(first + 1);
    inBackground.next(false);
    await wait(90 * second);
    expect(count()).toBe(first + 1);
  });

  describe('where the phone has to be in its cradle', () => {
    beforeEach(() => signOn({ bookOffOutOfCradle: true }));

    it('warns first, then books the driver off', async () => {
      await wait(5 * second);
      expect(open.map(({ message }) => message)).toEqual(['outOfCradle.bookOffWarning']);
      battery.next({ isPlugged: true });
      await wait(60 * second);
      battery.next({ isPlugged: false });
      await wait(9 * second);
      expect(showAlert).not.toHaveBeenCalled();
      await wait(second);
      expect(showAlert).toHaveBeenCalledExactlyOnceWith(ErrorCode.BOOK_OFF_OUT_OF_CRADLE, 'Station');
      expect(appState.driverStatus.value.wantsBookingOn).toBe(false);
      expect(open).toEqual([]);
    });

    it('starts anew after a job, and goes on after a check that fails', async () => {
      show.mockRejectedValueOnce(new Error('no page'));
      await wait(10 * second);
      appState.setDriverStatus({ isOnDespatchedJob: true });
      appState.setDriverStatus({ isOnDespatchedJob: false });
      await wait(10 * second);
      expect(open).toHaveLength(1);
      expect(showAlert).not.toHaveBeenCalled();
      await wait(5 * second);
      expect(showAlert).toHaveBeenCalledOnce();
    });
  });
});
