import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import { AlertText, AlertTexts } from '../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { LocalNotices } from '../platform/local-notices';
import { QueueActionService } from '../queues/queue-action.service';
import { QueueListService } from '../queues/queue-list.service';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { SinBinService } from '../sinbin/sin-bin.service';
import { BreakService } from './break.service';
import { OnBreakTimeService } from './on-break-time.service';
import { ShortBreakTimerService } from './short-break-timer.service';
import { ShortBreakService } from './short-break.service';

const second = 1000;
const minute = 60 * second;
const noon = new Date(2026, 0, 5, 12).getTime();

describe('breaks', () => {
  let phone: DriverPhone;
  let shortBreaks: ShortBreakService;
  let breaks: BreakService;
  const inBackground = new BehaviorSubject(false);
  const showNotice = vi.fn((_notice: { text: string }) => Promise.resolve());
  const showToast = vi.fn(() => Promise.resolve());

  const alerts = () =>
    phone.alerts.show.mock.calls.map(([{ message }]) =>
      TestBed.inject(AlertTexts).plain(message as AlertText),
    );
  const status = () => phone.appState.driverStatus.value;
  const configure = (settings: object) =>
    phone.appState.setSession({
      driverConfig: DriverConfig.init(
        Object.assign(
          new WsMsg.Config(),
          { qNo: [4, 5], qName: ['Station', 'Harbour'] },
          { shortBreakEnable: 'Y', shortBreakDurationMins: 10, shortBreakInterval: 30 },
          settings,
        ),
      ),
    });
  /** The fleet takes a driver on a break off the queue. */
  const goOnShortBreak = async () => {
    shortBreaks.startShortBreak();
    await phone.receive('=QPR{}');
  };
  const allowBookingOn = () => phone.receive('=QS{"QI":[4,5],"QS":[1,1]}');

  beforeEach(async () => {
    vi.useFakeTimers({ now: noon });
    vi.clearAllMocks();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    inBackground.next(false);
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertSoundService, useValue: { play: vi.fn() } },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: LocalNotices, useValue: { show: showNotice } },
        { provide: ErrorAlertController, useValue: { showToast } },
      ],
    });
    phone = new DriverPhone();
    shortBreaks = TestBed.inject(ShortBreakService);
    breaks = TestBed.inject(BreakService);
    TestBed.inject(OnBreakTimeService).onReady();
    TestBed.inject(QueueListService).onReady();
    await phone.signOn();
    configure({});
    await phone.receive('=QPR{"QI":4,"QP":3}');
    await allowBookingOn();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('takes the driver back to the place on the queue when a short break is over', async () => {
    await goOnShortBreak();
    expect(status()).toMatchObject({ onBreak: true, wantsBookingOn: false, isBookedOn: false });
    await wait(10 * minute - 1);
    expect(phone.sent('BON')).toEqual([]);
    await wait(1);
    expect(phone.sent('BON')).toEqual([expect.objectContaining({ QI: 4, QP: '3' })]);
    expect(status()).toMatchObject({ onBreak: false, wantsBookingOn: true });
    expect(alerts()).toEqual(['Your break has finished. You can take your next short break at 12:40.']);

    await phone.receive('=QPR{"QI":4,"QP":3}');
    // The driver puts the clock forward.
    vi.setSystemTime(Date.now() + 60 * minute);
    await wait(30 * minute);
    expect(shortBreaks.canTakeShortBreak).toBe(false);
    await wait(1);
    expect(shortBreaks.canTakeShortBreak).toBe(true);
  });

  it('lets a driver who is back early go again earlier', async () => {
    await goOnShortBreak();
    await wait(4 * minute);
    await breaks.returnFromBreak();
    expect(phone.sent('BON')).toHaveLength(1);
    expect(new Date(shortBreaks.nextShortBreak ?? 0)).toEqual(new Date(noon + 34 * minute));
    await wait(10 * minute);
    expect(phone.sent('BON')).toHaveLength(1);
    expect(alerts()).toEqual([]);
  });

  it.each<[string, () => unknown]>([
    ['the driver is still on the queue', () => phone.receive('=QPR{"QI":4,"QP":3}')],
    ['the queue is gone', () => configure({ qNo: [5], qName: ['Harbour'] })],
  ])('just ends the break when %s', async (_what, arrange) => {
    await goOnShortBreak();
    await arrange();
    await wait(10 * minute);
    expect(phone.sent('BON')).toEqual([]);
    expect(status()).toMatchObject({ onBreak: false, wantsBookingOn: true });
    expect(alerts()).toHaveLength(1);
  });

  it.each<[string, () => unknown]>([
    [
      'an accepted offer',
      () =>
        phone.appState.setDriverStatus({ onBreak: false, isOnDespatchedJob: true, wantsBookingOn: false }),
    ],
    ['booking on', () => TestBed.inject(QueueActionService).bookOnQ({ id: 5 } as never)],
    ['the end of the shift', () => phone.handler.signOff().catch(() => undefined)],
    ['the server, with the shift', () => phone.receive('=SOR{"SRE":false}')],
    ['the control centre', () => phone.receive('=CBO{}')],
    ['the control centre, which has work', () => phone.receive('=CBON{"QI":5,"QP":1}')],
  ])('leaves a driver alone whose short break was ended by %s', async (_what, end) => {
    phone.alerts.show.mockClear();
    Object.assign(phone.alerts, { whileLoading: (_text: unknown, work: () => unknown) => work() });
    await goOnShortBreak();
    await wait(minute);
    void end();
    await wait(0);
    const [sent, told] = [phone.sent('BON').length, alerts().length];
    const { wantsBookingOn } = status();
    await wait(20 * minute);
    expect([phone.sent('BON').length, alerts().length]).toEqual([sent, told]);
    expect(status().wantsBookingOn).toBe(wantsBookingOn);
    expect(TestBed.inject(ShortBreakTimerService).shortBreak.value).toBeNull();
    expect(new Date(shortBreaks.nextShortBreak ?? 0)).toEqual(new Date(noon + 40 * minute));
  });

  it('takes the driver back when the link is, and not before, if it is down at the end of a break', async () => {
    await goOnShortBreak();
    phone.connections.latest.end({ type: 'close' });
    await wait(10 * minute);
    expect(showToast).toHaveBeenCalledExactlyOnceWith(ErrorCode.BOOK_ON);
    expect(status()).toMatchObject({ onBreak: true, wantsBookingOn: false });
    expect(alerts()).toEqual([]);
    // An impatient driver taps on the way back.
    await breaks.returnFromBreak();

    await phone.openLink();
    await wait(minute);
    expect(phone.sent('BON')).toEqual([expect.objectContaining({ QI: 4, QP: '3' })]);
    expect(status()).toMatchObject({ onBreak: false, wantsBookingOn: true });
  });

  it.each([
    ['short', () => shortBreaks.startShortBreak()],
    ['regular', () => breaks.takeRegularBreak()],
  ])('ends a %s break in the sin bin without booking on', async (_kind, start) => {
    start();
    await phone.receive('=QPR{}');
    TestBed.inject(SinBinService).addCurrUserToSinBin(Date.now() / 1000 + 60 * 60);
    await wait(minute);
    await breaks.returnFromBreak();
    expect(phone.sent('BON')).toEqual([]);
    expect(status()).toMatchObject({ onBreak: false, wantsBookingOn: false });
  });

  it('warns a driver who looks at another app', async () => {
    const notices = () => showNotice.mock.calls.map(([{ text }]) => text);
    await goOnShortBreak();
    inBackground.next(true);
    await wait(5 * minute - 1);
    expect(notices()).toEqual([]);
    await wait(1);
    expect(notices()).toEqual(['Short Break: 5 minutes remaining']);
    await wait(5 * minute);
    expect(notices()).toEqual(['Short Break: 5 minutes remaining', 'Your break has finished']);
  });

  it('counts the minutes of a break, and none during a job', async () => {
    const minutes: (number | null)[] = [];
    breaks.takeRegularBreak();
    await wait(2 * minute + 59 * second);
    const clock = TestBed.inject(OnBreakTimeService).onBreakMinutes.subscribe((value) => minutes.push(value));
    // Somebody puts the clock forward in the phone's settings.
    phone.appState.setDriverStatus({ inBackground: true });
    vi.setSystemTime(Date.now() + 60 * minute);
    await wait(minute);
    phone.appState.setDriverStatus({ isOnFlagDownJob: true });
    await wait(5 * minute);
    phone.appState.setDriverStatus({ isOnFlagDownJob: false });
    await wait(minute);
    await breaks.returnFromBreak();
    clock.unsubscribe();
    expect(minutes).toEqual([2, 3, null, 0, 1, null]);
    expect(phone.sent('BON')).toEqual([]);
    expect(status()).toMatchObject({ onBreak: false, wantsBookingOn: true });
  });
});
