/*
 * Checks how a home time becomes the minutes in a GRQ frame, first with a mocked socket and then
 * on a simulated phone. The second group follows the time through sign-on, lost links, restarts
 * and late answers from the portal. Expected minutes follow from the fake clock, so moving the
 * time on changes what is sent. A choice of the driver is stored with the start of its shift and
 * takes precedence over the usual time until that shift ends.
 */
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { AnyMsg, Msg } from '../dispatch/messages/msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { GoingHomeService } from './going-home.service';
import { timeToday } from './model/home-time';
import { DriverPhone, wait } from './testing/driver-phone';

describe('GoingHomeService', () => {
  const message = new Subject<AnyMsg>();
  const send = vi.fn((_message: unknown) => Promise.resolve());
  const show = vi.fn(() => Promise.resolve());
  let service: GoingHomeService;

  beforeEach(() => {
    // The extra 30 seconds show that minutes are cut to whole ones: 10:45 is 44.5 minutes away and
    // goes out as 44, 9:30 tomorrow as 1409, and 10:01 is less than one minute away and so counts
    // as no home time.
    vi.useFakeTimers({ now: new Date(2026, 0, 5, 10, 0, 30) });
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: WebsocketService, useValue: { message, send } },
        { provide: AlertPresenterService, useValue: { show } },
      ],
    });
    // The service skips the first sign-on state it sees. Signed on beforehand, it takes the later
    // sign-off for a real change.
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    service = TestBed.inject(GoingHomeService);
  });
  afterEach(() => vi.useRealTimers());

  const lastFrame = () => String(send.mock.lastCall?.[0]);

  it.each([
    ['10:45', 10 * 60 + 45, '44', true],
    ['9:30, which is tomorrow', 9 * 60 + 30, '1409', true],
    ['10:01, which is less than a minute away', 10 * 60 + 1, '-1', false],
  ])('tells the server of %s', async (_what, time, minutes, isSet) => {
    await service.sendGoingHomeTime(timeToday(time));
    expect(lastFrame()).toBe(`=GRQ{"GHM":"${minutes}"}`);
    expect(service.hasAHomeTime.value).toBe(isSet);
  });

  it('gives up a time that the server rejects, and says why', async () => {
    await service.sendGoingHomeTime(timeToday(18 * 60));
    message.next(Msg.factory('=GHR{"REA":"it is too early"}') as AnyMsg);
    // The rejection is handled synchronously up to the send, so nothing needs to be awaited before
    // these checks.
    expect(service.goingHomeTime.value).toBeNull();
    expect(lastFrame()).toBe('=GRQ{"GHM":"-1"}');
    expect(show).toHaveBeenCalledWith(
      expect.objectContaining({
        message: expect.objectContaining({ params: { reasonDesc: 'it is too early' } }),
      }),
    );
  });

  it('holds for one shift', async () => {
    await service.sendGoingHomeTime(timeToday(18 * 60));
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: false });
    expect(service.hasAHomeTime.value).toBe(false);
  });
});

describe('the home time of a shift', () => {
  const minute = 60_000;
  let phone: DriverPhone;
  let goingHome: GoingHomeService;
  // Gathers the minutes of the whole test, across shifts and links, so the list grows with each
  // sign-on that sends a time.
  const told = () => phone.sent('GRQ').map(({ GHM }) => GHM);
  const signOff = async () => {
    // The promise is awaited last, because the link has to be closed in between.
    const signedOff = phone.handler.signOff();
    await wait(0);
    await phone.endClosed();
    await signedOff;
  };

  beforeEach(() => {
    vi.useFakeTimers({ now: new Date(2026, 0, 5, 10) });
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    phone = new DriverPhone();
    // At 10:00 the usual time of 18:00 is 480 minutes away, which is the first value in the lists
    // below.
    phone.replies['getdriverproperties'] = { goingHome: { isActive: true, defaultTime: 18 * 60 } };
    goingHome = TestBed.inject(GoingHomeService);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it.each([
    ['as it is by then', 22, '38', true],
    ['as none when it has passed', 70, '-1', false],
  ])('that is set in a dead spot reaches the server %s', async (_, minutes, sent, isSet) => {
    await phone.signOn();
    phone.connections.latest.end({ type: 'close' });
    await wait(0);
    await goingHome.clearGoingHomeTime();
    // This replaces the clearing that was waiting for the link, so one frame goes out when it is
    // back. The minutes are worked out anew then: 11:00 is 38 minutes away after 22 minutes, and
    // has passed after 70.
    await goingHome.sendGoingHomeTime(timeToday(11 * 60));
    await wait(minutes * minute);
    await phone.openLink();
    expect(told()).toEqual(['480', sent]);
    expect(goingHome.hasAHomeTime.value).toBe(isSet);
  });

  it.each([
    ['set', () => goingHome.sendGoingHomeTime(timeToday(12 * 60)), '120'],
    ['cleared', () => goingHome.clearGoingHomeTime(), '-1'],
  ])(
    'holds when the driver has %s it and the app restarts, and not for the next shift',
    async (_, decide, sent) => {
      await phone.signOn();
      await decide();
      // Kept because the sign-off wipes the stored choice; putting it back later imitates an app
      // that restarted without a sign-off.
      const choice = phone.deviceStore.homeTime.value;
      await signOff();
      await phone.signOn();
      expect(told()).toEqual(['480', sent, '480']);

      await signOff();
      phone.deviceStore.setHomeTime(choice);
      await phone.signOn();
      // The choice belongs to a shift that started less than 12 hours ago, so it is sent again and
      // the usual time is not.
      expect(told().slice(3)).toEqual([sent]);

      // The phone went out in the middle of the last shift.
      await signOff();
      phone.deviceStore.setHomeTime(choice);
      await wait(22 * 60 * minute);
      await phone.signOn();
      // After 22 hours it is 8:00 and the stored shift is too old to resume. The choice is
      // dropped, and the usual 18:00 is 600 minutes away.
      expect(told().slice(4)).toEqual(['600']);
    },
  );

  it('is asked for again when the portal fails, and leaves alone what the driver has set since', async () => {
    const { getdriverproperties } = phone.replies;
    phone.replies['getdriverproperties'] = undefined;
    await phone.signOn();
    await wait(minute);
    expect(told()).toEqual([]);
    phone.replies['getdriverproperties'] = {
      ...getdriverproperties,
      autoBid: { isActive: true, radius: 700 },
    };
    await goingHome.sendGoingHomeTime(timeToday(12 * 60));
    await wait(minute);
    // The driver chose 12:00 at 10:01, hence 119. The usual time arrives later and is not sent, as
    // a choice is stored.
    expect(told()).toEqual(['119']);
    // Proves that the settings did arrive on the second attempt, so the missing 480 is no
    // accident.
    expect(phone.sent('RAB')).toEqual([expect.objectContaining({ ABR: 700 })]);
  });

  it("is not the last driver's, whose settings come late", async () => {
    const late = new Subject<object>();
    phone.post.mockImplementation((verb) =>
      verb === 'getdriverproperties' ? (late as never) : of(phone.replies[verb] ?? {}),
    );
    await phone.signOn();
    await signOff();
    phone.post.mockImplementation((verb) => of(phone.replies[verb] ?? {}));
    phone.replies['getdriverproperties'] = {};
    phone.deviceStore.setUser({ id: 6 });
    // A new jwt makes DriverPropertiesService replace its request, so the answer still owed to the
    // first driver has no reader left.
    phone.appState.setSession({ jwt: 'other' });
    await phone.signOn();
    late.next({ goingHome: { isActive: true, defaultTime: 18 * 60 } });
    await wait(0);
    expect(told()).toEqual([]);
  });
});
