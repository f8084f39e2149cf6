/*
 * Checks signing on and off with a simulated phone, on which the tests play the server, the link
 * and the passing of time. A test typically taps, opens the latest connection, feeds it raw frames
 * such as `=SOR{...}`, and then looks at the frames sent, the app state and the collected
 * outcomes. The order of these steps matters, as a frame means something else before the link
 * opens, during a sign-off or after a shift. Timers are fake, so time limits pass only when a test
 * moves the clock. The last tests also go through `SignOnControl`, which carries wishes from one
 * shift to the next.
 */
import { TestBed } from '@angular/core/testing';

import { DriverStateChanges } from '../app/state/driver-state';
import { DriverStatusFlags } from '../dispatch/messages/driver-status-codec';
import { ActiveJob } from '../jobs/model/active-job';
import { GoingHomeService } from './going-home.service';
import { SignOnControl } from './sign-on-control';
import { SignOnFailed } from './sign-on-handler';
import { DriverPhone, octavia, prius, wait } from './testing/driver-phone';

const second = 1000;

describe('SignOnHandler', () => {
  let phone: DriverPhone;
  /** What came of each sign-on. */
  let outcomes: unknown[];

  // Returns before the server has answered: the outcome is added whenever it comes. A yes without
  // a text counts as 'on'.
  const tapSignOn = async () => {
    phone.handler.signOn().subscribe({
      next: ({ message }) => outcomes.push(message || 'on'),
      error: (error: SignOnFailed) => outcomes.push(error.message),
    });
    await wait(0);
  };
  // Also true when there has been no connection at all, so tests that need one check that
  // separately.
  const isLinkClosed = () => phone.connections.all.every(({ isClosed }) => isClosed);

  beforeEach(() => {
    // Comes before the phone is built, so that whatever it schedules runs on the fake clock.
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    phone = new DriverPhone();
    outcomes = [];
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('signs on with the only vehicle, and tells the fleet what holds for the shift', async () => {
    // A default time of 0 is midnight and not a missing time, so it must still lead to a `GRQ`
    // below.
    phone.replies['getdriverproperties'] = {
      goingHome: { isActive: true, defaultTime: 0 },
      autoBid: { isActive: true, radius: 5000 },
    };
    phone.appState.setDriverStatus({ wantsBookingOn: true });
    await tapSignOn();
    expect(phone.connections.latest.address).toBe('wss://fleet.example/ws/vexo/phone-1');
    await phone.openLink();

    const [{ REG, JWT, SN, DST }] = phone.sent('SON');
    expect({ REG, JWT, SN }).toEqual({ REG: 'AB12 CDE', JWT: 'token', SN: 'phone-1' });
    const { isSigningOn, isOndrel, wantsBookingOn } = DriverStatusFlags;
    // The flags are single bits joined into one number; comparing the whole number also shows that
    // no other flag is set.
    expect(DST).toBe(isSigningOn | isOndrel | wantsBookingOn);

    await phone.receive(
      '=SOR{"SRE":true,"SRT":"Vehicle check is due","TN":12,"RVI":7012,"BN":"Alex","OMAV":1}',
    );
    // The text of a yes reaches the driver too; it stands here in place of 'on'.
    expect(outcomes).toEqual(['Vehicle check is due']);
    expect(phone.appState.driverStatus.value).toMatchObject({ isSignedOn: true, isSigningOn: false });
    expect(phone.appState.session.value).toMatchObject({
      taxiNo: 12,
      trackingID: 7012,
      driverName: 'Alex',
      ondrelMsgAckVersion: 1,
    });
    // The vehicle is remembered when the request goes out, before the answer is known. 101 is the
    // fleet.
    expect(phone.deviceStore.vehicleUsers.value).toEqual({
      5: { 101: { vehicleID: 201, registration: 'AB12 CDE' } },
    });
    expect(phone.post).toHaveBeenCalledWith('setdespatchgroup', { despatchGroupID: 4 });
    // The minutes left until midnight depend on when the test runs, so only digits are asked for;
    // a negative number would not match.
    expect([phone.sent('GRQ'), phone.sent('RAB')]).toEqual([
      [expect.objectContaining({ GHM: expect.stringMatching(/^\d+$/) })],
      [expect.objectContaining({ ABR: 5000 })],
    ]);
    expect(phone.closeLoading).toHaveBeenCalledOnce();
  });

  describe('a sign-on that fails', () => {
    // The driver's only vehicle is 201, so a lock to 999 leaves none to choose.
    const lockedTo = (vehicleID: number) =>
      phone.deviceStore.setLockdownDetails({ fleetID: 101, fleetName: 'City Cars', vehicleID });

    // Each row arranges its case in a function, because `phone` doesn't exist yet when the table
    // is built.
    it.each<[text: string, what: string, arrange: () => unknown]>([
      [
        'The office has not allowed you to drive any active cars',
        'without a vehicle',
        () => (phone.replies['getdrivervehicles'] = {}),
      ],
      [
        'You are not allowed to drive the car this device is locked to',
        'on a phone locked to the vehicle of others',
        () => lockedTo(999),
      ],
      [
        'Failed to get allowed vehicles',
        'without an answer about the vehicles',
        () => (phone.replies['getdrivervehicles'] = undefined),
      ],
    ])('says "%s" %s, and opens no link', async (text, _what, arrange) => {
      arrange();
      await tapSignOn();
      expect(outcomes).toEqual([text]);
      // The vehicle is settled before the link is opened, so a failure here must leave no
      // connection behind.
      expect(phone.connections.all).toEqual([]);
    });

    it.each<[text: string, what: string, play: () => Promise<void>]>([
      [
        'No shift',
        'when the server says so',
        async () => {
          await phone.openLink();
          await phone.receive('=SOR{"SRE":false,"SRT":"No shift"}');
        },
      ],
      ['Connection timed out', 'when the link does not open', () => wait(30 * second)],
      [
        'Connection timed out',
        'when the server does not answer',
        async () => {
          await phone.openLink();
          // The answer has its own 30 seconds, counted from the opening of the link: at 29,999 ms
          // nothing has failed, one more millisecond ends it.
          await wait(30 * second - 1);
          expect(outcomes).toEqual([]);
          await wait(1);
        },
      ],
      [
        'Connection timed out',
        'when the request cannot be sent',
        async () => {
          // Opens and closes at once, before the request, which is put together asynchronously,
          // can go out. The failed sending is only logged, and the time limit ends the sign-on.
          phone.connections.latest.reports.opened();
          phone.connections.latest.end({ type: 'close' });
          await wait(30 * second);
        },
      ],
    ])('says "%s" %s, and closes the link', async (text, _what, play) => {
      await tapSignOn();
      await play();
      expect(outcomes).toEqual([text]);
      expect(phone.appState.driverStatus.value).toMatchObject({ isSignedOn: false, isSigningOn: false });
      expect(phone.closeLoading).toHaveBeenCalledOnce();
      // Five more minutes would bring to light a reconnection that outlives the failed sign-on.
      await wait(300 * second);
      expect(isLinkClosed()).toBe(true);

      // A failure must forget the shift, or the next sign-on would join the old one and get its
      // error again.
      await phone.signOn();
      expect(phone.appState.isSignedOn.value).toBe(true);
    });
  });

  it('signs on with the vehicle that the driver chooses', async () => {
    // A vehicle without a plate is not offered: the list below holds only the other two.
    const withoutPlate = { vehicleID: 203, registration: null };
    phone.replies['getdrivervehicles'] = { availableVehicles: [octavia, withoutPlate, prius] };
    // The choice arrives as the data of the dismissal.
    const onDidDismiss = () => Promise.resolve({ data: prius });
    phone.modals.create.mockResolvedValue({ style: {}, present: vi.fn(), dismiss: vi.fn(), onDidDismiss });
    await tapSignOn();
    // The list's page is loaded on demand, so there may be no connection to open yet; this tries
    // until there is one.
    await vi.waitFor(() => phone.openLink());
    expect(phone.modals.create).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ componentProps: { vehicles: [octavia, prius] }, backdropDismiss: false }),
    );
    expect(phone.sent('SON')).toEqual([expect.objectContaining({ REG: 'FG34 HJK' })]);
  });

  it('waits for the services of a shift, which a browser may still be loading', async () => {
    // The promise runs its function at once, so `start` is set before it is called below.
    let start!: () => void;
    phone.shiftServices.started = new Promise((resolve) => (start = resolve));
    await tapSignOn();
    expect(phone.connections.all).toEqual([]);
    start();
    await wait(0);
    expect(phone.connections.all).toHaveLength(1);
    // Never settles, so only the time limit can end the wait. The sign-off comes first, as a tap
    // during the shift would just join it.
    phone.shiftServices.started = new Promise(() => undefined);
    await phone.handler.signOff();
    outcomes = [];
    await tapSignOn();
    await wait(30 * second);
    expect(outcomes).toEqual(['Connection timed out']);
  });

  it('signs on once, however often the driver taps', async () => {
    await tapSignOn();
    await tapSignOn();
    await phone.openLink();
    await phone.receive('=SOR{"SRE":true}');
    await tapSignOn();
    // The second tap joins the sign-on under way and the third the finished one, so one request
    // gives three outcomes.
    expect(outcomes).toEqual(['on', 'on', 'on']);
    expect(phone.connections.all).toHaveLength(1);
    expect(phone.sent('SON')).toHaveLength(1);
  });

  it('asks again when the link drops before the answer', async () => {
    await tapSignOn();
    await phone.openLink();
    phone.connections.latest.end({ type: 'close' });
    await wait(second);
    await phone.openLink();
    // The first request may have been lost with the link, so the reopened one carries it again.
    expect(phone.sent('SON')).toHaveLength(2);
    await phone.receive('=SOR{"SRE":true}');
    expect(outcomes).toEqual(['on']);
    // `CO` reports a driver who is back in a shift; here the shift has not begun, and the repeated
    // request is enough.
    expect(phone.sent('CO')).toEqual([]);
  });

  it('tells the server of a sign-off, then closes the link and forgets what was for the shift', async () => {
    await phone.signOn();
    await phone.receive('=CFG{"MO":["On my way"],"GGLMPK":"key"}');
    // Any numbers but 0 will do, to show that the end of the shift resets them.
    phone.appState.setIsOnJobOffer(7);
    phone.appState.setIsOnFojOffer(8);
    expect(phone.appState.driverConfig.value).not.toBeNull();
    expect(phone.deviceStore.preDefinedMsgs.value).toEqual(['On my way']);

    // Not awaited yet: the sign-off waits for the link to close, which `endClosed` brings about.
    const signedOff = phone.handler.signOff();
    await wait(0);
    await phone.endClosed();
    await signedOff;
    // The state is cleared before the message is built, so the frame already carries the status of
    // a driver who is off.
    expect(phone.connections.latest.frames.at(-1)).toBe('=SOF{"DST":1024}');
    expect(isLinkClosed()).toBe(true);
    const { driverConfig, isOnJobOffer, isOnFojOffer } = phone.appState;
    expect([driverConfig.value, isOnJobOffer.value, isOnFojOffer.value]).toEqual([null, 0, 0]);
  });

  it('asks again when the link drops before the configuration of the shift', async () => {
    await phone.signOn();
    const dropLink = async () => {
      phone.connections.latest.end({ type: 'close' });
      await wait(second);
      await phone.openLink();
    };
    // Signed on but without a configuration, so the drop leads to a second request. After
    // `=CFG{}`, which counts although it is empty, the next drop leads to none.
    await dropLink();
    expect(phone.sent('SON')).toHaveLength(2);
    await phone.receive('=SOR{"SRE":true,"TN":12}');
    await phone.receive('=CFG{}');
    await dropLink();
    expect(phone.sent('SON')).toHaveLength(2);
  });

  it('keeps the settings for a job that outlasts the shift, until it ends or the next ones come', async () => {
    const config = () => phone.appState.driverConfig.value;
    const work = () => phone.deviceStore.setActiveJob(ActiveJob.init({ id: 7 }));
    const endShift = () => phone.receive('=SOR{"SRE":false}');
    await phone.signOn();
    await phone.receive('=CFG{"BOA":"Y"}');
    work();
    await endShift();
    // The shift is over, but the job is still held, so its settings stay; clearing the job drops
    // them.
    expect(config()?.bookOnAfterJob).toBe(true);
    phone.deviceStore.clearActiveJob();
    expect(config()).toBeNull();

    await phone.signOn();
    // A shift that the server ends leaves its link open. The next sign-on closes it, and it has to
    // end before the new one can open.
    await phone.endClosed();
    await phone.openLink();
    await phone.receive('=SOR{"SRE":true}');
    await phone.receive('=CFG{"BOA":"Y"}');
    work();
    await endShift();
    await tapSignOn();
    await phone.endClosed();
    await phone.openLink();
    await phone.receive('=SOR{"SRE":true}');
    // Counted while the last shift's settings are still there, kept by the job, and the new shift
    // has none of its own.
    const requests = phone.sent('SON').length;
    phone.connections.latest.end({ type: 'close' });
    await wait(second);
    await phone.openLink();
    // The old ones are no answer.
    expect(phone.sent('SON')).toHaveLength(requests + 1);
    await phone.receive('=SOR{"SRE":true}');
    await phone.receive('=CFG{}');
    phone.deviceStore.clearActiveJob();
    // Settings that were dropped would give undefined; false shows that the new ones have replaced
    // the old and outlast the job.
    expect(config()?.bookOnAfterJob).toBe(false);
  });

  it('leaves it to the reconnection to tell the server who is back, once', async () => {
    await phone.signOn();
    await phone.receive('=CFG{}');
    phone.connections.latest.end({ type: 'close' });
    await wait(second);
    await phone.openLink();
    // Another minute shows that the report isn't repeated.
    await wait(60 * second);
    expect(phone.sent('CO')).toEqual([expect.objectContaining({ SN: 'phone-1', TN: 12 })]);
    expect(phone.sent('SON')).toHaveLength(1);
  });

  it('signs off while the link is down: the driver is off, and hears that the server was not told', async () => {
    await phone.signOn();
    phone.connections.latest.end({ type: 'close' });
    await wait(0);
    await expect(phone.handler.signOff()).rejects.toThrow('Socket not ready');
    expect(phone.appState.isSignedOn.value).toBe(false);
    await wait(300 * second);
    // The sign-off fails but still closes the link for good, so no reconnection follows even after
    // five minutes.
    expect(phone.connections.all).toHaveLength(1);
  });

  describe('a sign-off during a sign-on', () => {
    it.each<[string, () => Promise<void>]>([
      ['the link', () => Promise.resolve()],
      ['the answer', () => phone.openLink()],
    ])('ends the wait for %s', async (_what, play) => {
      await tapSignOn();
      await play();
      // Not awaited, so that the yes arrives while the sign-off is still running and is ignored.
      const signedOff = phone.handler.signOff();
      // Too late.
      await phone.receive('=SOR{"SRE":true}');
      await phone.endClosed();
      await signedOff;
      expect(outcomes).toEqual(['The connection was closed']);
      expect(phone.appState.driverStatus.value).toMatchObject({ isSignedOn: false, isSigningOn: false });
      await wait(300 * second);
      expect(isLinkClosed()).toBe(true);
    });

    it('comes with a logout', async () => {
      await tapSignOn();
      await phone.openLink();
      // Clearing the session logs the driver out, which starts the sign-off without a call from
      // here.
      phone.appState.clearSession();
      await phone.receive('=SOR{"SRE":true}');
      expect(phone.appState.session.value).toBeNull();
      expect(phone.appState.isSignedOn.value).toBe(false);
      // The link was open and the request may have reached the server, so it is told although the
      // driver was never signed on.
      expect(phone.sent('SOF')).toHaveLength(1);
      expect(isLinkClosed()).toBe(true);
    });

    it('closes the list of vehicles', async () => {
      phone.replies['getdrivervehicles'] = { availableVehicles: [octavia, prius] };
      const list = {
        style: {},
        present: () => Promise.resolve(),
        // The driver never chooses, so only the end of the sign-on can close the list.
        onDidDismiss: () => new Promise(() => undefined),
        dismiss: vi.fn(() => Promise.resolve(true)),
      };
      phone.modals.create.mockResolvedValue(list);
      await tapSignOn();
      await vi.waitFor(() => expect(phone.modals.create).toHaveBeenCalled());
      await phone.handler.signOff();
      await wait(0);
      expect(list.dismiss).toHaveBeenCalled();
      expect(phone.connections.all).toEqual([]);
    });
  });

  // As bits, 5121 is 4096 + 1024 + 1 and 1537 is 1024 + 512 + 1, so the two cases differ just in
  // what is carried over.
  it.each<[string, DriverStateChanges, number]>([
    ['the wish for work', {}, 5121],
    ['the break', { wantsBookingOn: false, onBreak: true }, 1537],
  ])('goes on after a new login with %s and the home time', async (_what, status, bits) => {
    const control = TestBed.inject(SignOnControl);
    await phone.signOn();
    // 3,630,000 ms are 60.5 minutes, cut to 60. The spare half minute keeps it at 60 for the
    // second sign-on.
    await TestBed.inject(GoingHomeService).sendGoingHomeTime(new Date(Date.now() + 3_630_000));
    const signedOff = control.signOff();
    // A break may still begin or end while the phone gets ready for the sign-off.
    phone.appState.setDriverStatus(status);
    await vi.waitFor(() => expect(phone.sent('SOF')).toHaveLength(1));
    await phone.endClosed();
    await signedOff;
    control.signOn().subscribe();
    await wait(0);
    await phone.openLink();
    expect(phone.sent('SON').at(-1)?.['DST']).toBe(bits);
    await phone.receive('=SOR{"SRE":true}');
    // Sent once by the driver's choice and once more by the new shift, which got the time back
    // from `SignOnControl`.
    expect(phone.sent('GRQ').map(({ GHM }) => GHM)).toEqual(['60', '60']);
  });

  it.each<[string, (control: SignOnControl) => Promise<void>]>([
    ['a shift that the server ends', () => phone.receive('=SOR{"SRE":false}')],
    [
      'a sign-on that was to take it up again and fails',
      async (control) => {
        // Keeps the break as a wish, which the next sign-on sets again before it fails; the
        // failure has to clear it.
        void control.signOff();
        await vi.waitFor(() => expect(phone.sent('SOF')).toHaveLength(1));
        await phone.endClosed();
        // The handler does nothing, but without one the expected failure would surface as an
        // unhandled error.
        control.signOn().subscribe({ error: () => undefined });
        await wait(30 * second);
      },
    ],
  ])('ends a break with %s', async (_what, end) => {
    await phone.signOn();
    phone.appState.setDriverStatus({ wantsBookingOn: false, onBreak: true });
    await end(TestBed.inject(SignOnControl));
    expect(phone.appState.driverStatus.value).toMatchObject({ isSignedOn: false, onBreak: false });
  });

  it('explains a shift that the server ends by itself, and lets the driver begin the next', async () => {
    await phone.signOn();
    await phone.receive('=SOR{"SRE":false,"SRT":"Insurance ended"}');
    expect(phone.appState.isSignedOn.value).toBe(false);
    // Shown because a shift was on; a refused sign-on reports its text through the outcome
    // instead.
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith({
      header: 'forceSignOff.title',
      message: { text: 'Insurance ended' },
      hasNotice: true,
    });

    await tapSignOn();
    // Ends the link that the finished shift left open, so that the new sign-on can have its own.
    await phone.endClosed();
    await phone.openLink();
    await phone.receive('=SOR{"SRE":true}');
    expect(outcomes).toEqual(['on']);
  });
});
