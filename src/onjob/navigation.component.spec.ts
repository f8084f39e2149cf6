/*
 * Drives the page of a job from outside, through a simulated phone. A test sets the fleet's rules,
 * accepts a job and opens the page; then it taps, moves the phone, sends updates or lets time
 * pass, and looks at what was sent, shown or opened and where the job stands. Phone and clock are
 * set up anew before each test, so time passes only as far as a test lets it. Tests that need the
 * real meter or a hook of their own reset the test bed and sign on with another phone.
 */
import { TestBed } from '@angular/core/testing';

import { JobFareMeter } from '../faremeter/job-fare-meter';
import { FlagDownService } from '../jobs/flag-down.service';
import { FollowOnWishService } from '../jobs/follow-on-wish.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression } from '../jobs/model/active-job';
import { ChargeBasis } from '../jobs/model/charge';
import { HookOutcome, PROGRESSION_HOOKS, ProgressionStep } from './progression-hook';
import { OnJobPhone } from './testing/on-job-phone';

const { ACCEPTED, ARRIVED, POB, PAY } = JobProgression;
const second = 1000;

/** A courier's two stops, and what they ask for. */
const courier = { MC: true, IC: [2, 0], OC: [0, 2] };
/** From the pickup by a via to the destination. */
const withVia = { PA: ['14 Harbour Street', 'Mill'], ML: [0, 0, 0], PX: [0, 1, -1] };
/** One passenger after the other. */
const journeys = {
  PA: ['14 Harbour Street', 'Quay', 'Mill'],
  MI: [7, 8],
  ML: [0, 0, 1, 1],
  PX: [0, -1, 0, -1],
};
/** £3 for two minutes, then £1 for each two and a half. */
const dayTariff = { FMT: 'Day¦300/1000/120/1;100/1000/150/5', CG: '1¦Day¦1¦1¦£¦¦¦¦1¦' };

describe('the page of a job', () => {
  let phone: OnJobPhone;

  beforeEach(async () => {
    // Months count from 0, so this is 1 June 2025. The clock is faked before the phone exists, so
    // that no timer of the phone starts on the real one.
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 10) });
    phone = new OnJobPhone();
    await phone.signOn();
  });
  afterEach(() => void vi.useRealTimers());

  const messages = () => phone.alerts.show.mock.calls.map(([{ message }]) => message);

  it('takes the job from the arrival to the payment, one step for each tap', async () => {
    phone.accept();
    const { text, nextAction, tap } = await phone.openPage();
    expect(text()).toMatch(/Pickup address.*14 Harbour Street, AB1 2CD.*10:35.*Mrs Smith/);
    expect(nextAction()).toBe('ARRIVE');

    await tap();
    // One millisecond short of the second in which the button ignores a further tap, so the next
    // tap must send no PO. The wait of 1 below completes the second, and the same tap counts.
    await phone.wait(999);
    await tap();
    expect(phone.sent('AA')).toEqual([{ JN: 1234, JP: 1 }]);
    expect(phone.sent('PO')).toEqual([]);
    expect(nextAction()).toBe('PASSENGER ON BOARD');

    await phone.wait(1);
    await tap();
    expect(phone.sent('PO')).toEqual([{ JN: 1234, JP: 2, IC: 0, OC: 0 }]);
    expect(text()).toMatch(/Destination address.*Central Station, AB1 1AA/);
    expect(nextAction()).toBe('FINISH RIDE');
    expect(phone.meter.start).toHaveBeenCalledExactlyOnceWith(phone.job);

    await phone.wait(second);
    await tap();
    expect(phone.job?.jobProgression).toBe(PAY);
    expect(phone.navigation.navigateForward).toHaveBeenCalledExactlyOnceWith('home/job/1234/pay');
    expect(phone.appState.driverStatus.value).toMatchObject({ isPOB: true, isArrived: false });
  });

  it('takes no step by the second tap on what was in the place of the button', async () => {
    phone.accept(courier, { jobProgression: ARRIVED });
    const { page, tap } = await phone.openPage();
    // Entering the page starts the pause for second taps again, so the tap right after it opens no
    // dialog.
    page.ionViewWillEnter();
    await tap();
    expect(phone.modals.create).not.toHaveBeenCalled();

    await phone.wait(second);
    await tap();
    // The dialog is open for far longer than the pause. The pause must therefore run from the end
    // of the step: otherwise the tap after closing would start the next step and open a second
    // dialog.
    await phone.wait(5 * second);
    phone.closeDialog({ countIn: 2 });
    await phone.wait(0);
    await tap();
    expect(phone.job?.jobProgression).toBe(POB);
    expect(phone.modals.create).toHaveBeenCalledOnce();
  });

  it('waits with the arrival until the driver was near, and says so', async () => {
    phone.configure({ arriveRadius: 200 });
    phone.accept();
    const { isGrey, tap } = await phone.openPage();
    await phone.driveTo(250);
    expect(isGrey()).toBe(true);
    await tap();
    expect(messages()).toEqual(['jobNavigation.minimumPickupDistanceReason']);
    expect(phone.job?.jobProgression).toBe(ACCEPTED);

    await phone.driveTo(190);
    expect(isGrey()).toBe(false);
    // Back outside the 200 m. Having been near once is enough for this stop, so the button stays
    // lit and the arrival is sent from here.
    await phone.driveTo(250);
    expect(isGrey()).toBe(false);
    await tap();
    expect(phone.sent('AA')).toHaveLength(1);
  });

  it('does not end at the old destination when the passenger wants to go elsewhere', async () => {
    phone.configure({ pdRadius: 200 });
    phone.accept({}, { jobProgression: POB, currentDestinationIndex: 1 });
    const { isGrey } = await phone.openPage();
    await phone.driveTo(5000);
    expect(isGrey()).toBe(false);
    // What let the job end at the old destination does not carry over to the new one, so the
    // button turns grey although the driver has not moved.
    await phone.update({ DA: 'Airport', DLA: 52_090_000 });
    expect(isGrey()).toBe(true);
  });

  it('reminds of the arrival once when the driver drives past', async () => {
    phone.accept();
    await phone.openPage();
    // Two passes in and out across 100 m, the radius that holds where the fleet sets none. Only
    // the first may remind.
    for (const metres of [90, 110, 90, 110]) {
      await phone.driveTo(metres);
    }
    expect(messages()).toEqual(['jobNavigation.arrivalReminder']);
  });

  describe('when the driver drives off', () => {
    beforeEach(async () => {
      phone.configure({ pobRadius: 100 });
    });

    it('has the passenger on board, once, whatever lies over the page', async () => {
      phone.accept({}, { jobProgression: ARRIVED });
      await phone.openPage();
      // The first way out, from 60 to 150, puts the passenger on board. Coming back and leaving
      // again must not send a second PO.
      for (const metres of [60, 150, 300, 60, 150]) {
        await phone.driveTo(metres);
      }
      expect(phone.sent('PO')).toEqual([{ JN: 1234, JP: 2, IC: 0, OC: 0 }]);
    });

    it('goes by the radius that the fleet has now', async () => {
      phone.accept({}, { jobProgression: ARRIVED });
      await phone.openPage();
      await phone.driveTo(89);
      // 89 m was near by the old radius of 100, but not by the new one of 30. Being at 60 m is
      // then no departure, as the driver has not yet been within 30. Only the way from 20 to 60 is
      // one.
      phone.configure({ pobRadius: 30 });
      await phone.driveTo(60);
      expect(phone.sent('PO')).toEqual([]);
      await phone.driveTo(20);
      await phone.driveTo(60);
      expect(phone.sent('PO')).toHaveLength(1);
    });

    it.each([
      ['has the parcels that were being counted', [{ countIn: 3 }]],
      ['has them counted again when that was put off', [undefined, { countIn: 3 }]],
    ])('%s, and tells the server once', async (_, answers) => {
      phone.accept(courier, { jobProgression: ARRIVED });
      const { tap } = await phone.openPage();
      await phone.driveTo(60);
      await tap();
      await phone.driveTo(150);
      expect(phone.modals.create).toHaveBeenCalledOnce();
      for (const answer of answers) {
        phone.closeDialog(answer);
        await phone.driveTo(150);
      }
      // Driving off while the dialog is open adds no second one. An answer of undefined puts the
      // count off, so the next position opens the dialog again: two answers, two dialogs, but
      // still a single PO.
      expect(phone.modals.create).toHaveBeenCalledTimes(answers.length);
      expect(phone.sent('PO')).toEqual([{ JN: 1234, JP: 2, IC: 3, OC: 0 }]);
      phone.closeDialog();
    });
  });

  describe('with a dialog open', () => {
    // Each row changes the job while the dialog of the last drop-off is open; the flag tells
    // whether the step may still finish when the dialog closes. With the via added, index 1 is no
    // longer the last of the stops, so the answer must not lead to the payment.
    it.each<[string, () => Promise<void>, boolean]>([
      ['goes on after an update', () => phone.update({ PTI: '10:40' }), true],
      ['is over after a cancel', () => phone.receive('JC', { JN: 1234 }), false],
      ['does not end at a stop that has come in before the last', () => phone.update(withVia), false],
    ])('%s', async (_, change, isTaken) => {
      phone.accept(courier, { jobProgression: POB, currentDestinationIndex: 1 });
      const { tap } = await phone.openPage();
      await tap();
      await change();
      phone.closeDialog({ countOut: 2 });
      await phone.wait(0);
      expect(phone.job?.jobProgression === PAY).toBe(isTaken);
      expect(phone.navigation.navigateForward).toHaveBeenCalledTimes(isTaken ? 1 : 0);
    });

    it('is the same job when a street hire gets its number', async () => {
      phone.accept(
        { ...courier, JN: undefined },
        { jobProgression: POB, currentDestinationIndex: 1, isFlagDownJob: true },
      );
      const { tap, isGrey } = await phone.openPage();
      await tap();
      // The number arrives in the middle of the step. The step has to go on as that of the same
      // job, and to build the path of the payment page from the new number.
      await phone.update({ JN: 70 });
      await phone.wait(5 * second);
      expect(isGrey()).toBe(true);
      phone.closeDialog({ countOut: 2 });
      await phone.wait(0);
      expect(phone.navigation.navigateForward).toHaveBeenCalledWith('home/job/70/pay');
    });
  });

  it.each([
    ['goes on without the server', {}, POB, 0],
    ['stays with a fleet that wants to know', { allowProgressToPob: 'N' }, ARRIVED, 1],
  ] as const)('%s while the link is down', async (_, settings, progression, alerts) => {
    phone.configure(settings);
    phone.accept({}, { jobProgression: ARRIVED, waitingTime: 2 });
    const { tap } = await phone.openPage();
    phone.dropLink();
    await phone.wait(0);
    await tap();
    expect(phone.job?.jobProgression).toBe(progression);
    // Boarding moves the job to its next stop in the same step, so progression and index change
    // together or not at all. The meter, too, starts only if the step is taken.
    expect(phone.job?.currentDestinationIndex).toBe(progression === POB ? 1 : 0);
    expect(phone.alerts.show).toHaveBeenCalledTimes(alerts);
    // The band of the lost link says enough.
    expect(phone.alerts.toast).not.toHaveBeenCalled();
    expect(phone.meter.start).toHaveBeenCalledTimes(progression === POB ? 1 : 0);
  });

  it('follows the in-car box to the payment, but not what it asked for before', async () => {
    phone.configure({ arriveRadius: 200 });
    // Said before the page is there. The page skips the first value it gets on subscribing, so
    // this must move nothing; the same value said again below takes the job through arrival and
    // boarding to the payment.
    phone.appState.setShouldAdvanceJobStateFromKelvoBox(true);
    phone.accept();
    await phone.openPage();
    expect(phone.job?.jobProgression).toBe(ACCEPTED);
    phone.appState.setShouldAdvanceJobStateFromKelvoBox(true);
    await phone.wait(0);
    expect([phone.sent('AA'), phone.sent('PO')]).toMatchObject([[{ JP: 1 }], [{ JP: 2 }]]);
    expect(phone.navigation.navigateForward).toHaveBeenCalledWith('home/job/1234/pay');
  });

  it('lets the in-car box wait for the step that is under way, and not go beyond the payment', async () => {
    phone.accept(courier, { jobProgression: ARRIVED });
    const { tap } = await phone.openPage();
    await tap();
    phone.appState.setShouldAdvanceJobStateFromKelvoBox(true);
    expect(phone.modals.create).toHaveBeenCalledOnce();
    phone.closeDialog({ countIn: 2 });
    await phone.wait(0);
    expect(phone.job?.jobProgression).toBe(POB);
    phone.appState.setShouldAdvanceJobStateFromKelvoBox(true);
    phone.closeDialog({ countOut: 2 });
    await phone.wait(0);
    expect(phone.job?.jobProgression).toBe(PAY);
    // One tap and two words of the box make two dialogs, one for each stop: a word that comes
    // during a step opens none of its own.
    expect(phone.modals.create).toHaveBeenCalledTimes(2);
  });

  it('takes each passenger of a shared ride as far as the next one, by one word of the in-car box', async () => {
    phone.accept({ ...journeys, ML: [0, 1, 0, 1], PX: [0, 0, -1, -1] });
    await phone.openPage();
    const reports = async () => {
      phone.appState.setShouldAdvanceJobStateFromKelvoBox(true);
      await phone.wait(0);
      return [...phone.sent('AA'), ...phone.sent('PO')].length;
    };
    // These are running totals. The first two words each add an AA and a PO for one passenger; the
    // third leads to the payment at index 2, which adds neither.
    expect([await reports(), await reports(), await reports()]).toEqual([2, 4, 4]);
    expect(phone.job).toMatchObject({ jobProgression: PAY, currentDestinationIndex: 2 });
  });

  it('takes what the in-car box says twice for one passenger, and not for the next', async () => {
    phone.accept(journeys, { jobProgression: POB, currentDestinationIndex: 1 });
    await phone.openPage();
    // Runs inside the step to the payment, before that step is over: the job is already with the
    // next passenger when the box speaks again. Taken as a new request, that word would report an
    // arrival nobody has made.
    phone.navigation.navigateForward.mockImplementationOnce(() => {
      // The first passenger has nothing to pay.
      phone.deviceStore.updateActiveJob(phone.job as ActiveJob, {
        jobProgression: ACCEPTED,
        currentDestinationIndex: 2,
      });
      phone.appState.setShouldAdvanceJobStateFromKelvoBox(true);
      return Promise.resolve(true);
    });
    phone.appState.setShouldAdvanceJobStateFromKelvoBox(true);
    await phone.wait(0);
    expect(phone.job).toMatchObject({ jobProgression: ACCEPTED, currentDestinationIndex: 2 });
    expect(phone.sent('AA')).toEqual([]);
  });

  it('adds the waiting at the pickup, from the booked time on', async () => {
    const minute = 60 * second;
    phone.accept({}, { time: new Date(Date.now() + 10 * minute), waitingTime: 2 });
    const { tap } = await phone.openPage();
    await tap();
    await phone.wait(13 * minute);
    // Somebody puts the clock forward.
    vi.setSystemTime(Date.now() + 60 * minute);
    await phone.wait(0.5 * minute - second);
    await tap();
    // The booked time is 10 minutes after the start and boarding 13.5 minutes after it, so 3.5
    // minutes join the 2 already there. The hour by which the clock was put forward must not
    // count.
    expect(phone.job?.waitingTime).toBe(5.5);
  });

  it.each([
    [299, {}, 'jobNavigation.minimumJobDurationReason'],
    [300, {}, undefined],
    [10, { isFlagDownJob: true }, undefined],
    [10, { acceptedTime: undefined }, undefined],
  ])('may end after %s s with %o, or tells why not', async (seconds, record, reason) => {
    phone.configure({ enforceMinJobDuration: 300 });
    phone.accept({}, { jobProgression: POB, currentDestinationIndex: 1, ...record });
    const { tap } = await phone.openPage();
    // Somebody puts the clock back.
    vi.setSystemTime(Date.now() - 3600 * second);
    // One second has already gone by with the opening of the page. The row of 300 thus ends
    // exactly at the minimum, which is enough, and the clock put back by an hour must not make the
    // job look shorter.
    await phone.wait((seconds - 1) * second);
    await tap();
    expect(messages()).toEqual(reason ? [reason] : []);
    expect(phone.job?.jobProgression).toBe(reason ? POB : PAY);
  });

  it.each([
    [{ AF: true }, {}, 'jobNavigation.ringbackAdviseAlert.actionMessage'],
    [{ SAF: true }, {}, 'jobNavigation.smsTextAdviseAlert.actionMessage'],
    [{ AF: true }, { minimalRingbackInfo: 'Y' }, undefined],
  ])('tells once how the customer hears of the arrival: %o, %o', async (fields, settings, advice) => {
    phone.configure(settings);
    phone.accept({ ...withVia, ...fields });
    const { tap } = await phone.openPage();
    // The three steps are arrival, boarding and the arrival at the via. The second arrival must
    // not repeat the advice.
    for (let steps = 0; steps < 3; steps++) {
      await tap();
      await phone.wait(second);
    }
    expect(phone.sent('AA')).toHaveLength(2);
    expect(phone.alerts.toast.mock.calls.map(([{ message }]) => message)).toEqual(advice ? [advice] : []);
  });

  // The numbers are the fare at the first payment and after ten more minutes. One minute costs £3.
  // If the meter goes on, 660 seconds are 540 beyond the first 120, which begins four units of
  // 150: £3 + £4 = £7.
  it.each([
    ['rests during the payment', 'Y', 3, 3],
    ['goes on during the payment where it may not rest', 'N', 3, 7],
  ])('has a meter that %s', async (_, fareMeterFreezeWhenStopped, fare, later) => {
    // The phone from beforeEach has a mocked meter, and its providers are fixed once in use. Only
    // a reset lets another phone bring the real one.
    TestBed.resetTestingModule();
    phone = new OnJobPhone(JobFareMeter);
    await phone.signOn({ fareMeterIsEnabled: true, countryCode: 'GBR', fareMeterFreezeWhenStopped });
    phone.accept(dayTariff, { jobProgression: ARRIVED });
    const { page, tap, text } = await phone.openPage();
    await tap();
    await phone.wait(60 * second);
    await tap();
    const metered = { name: 'Day', chargeBasis: ChargeBasis.FLAT_RATE, quantity: fare };
    expect(phone.job?.charges).toMatchObject([metered]);

    page.ionViewWillLeave();
    await phone.wait(600 * second);
    page.ionViewWillEnter();
    await phone.wait(second);
    // Back on the page, the flat rate of the payment becomes a running charge again, and the next
    // tap fixes it once more. There must be one charge throughout, not a second beside it.
    expect(phone.job?.charges).toMatchObject([{ name: 'Day', chargeBasis: ChargeBasis.ENTERED_BY_DRIVER }]);
    expect(text()).toContain(`£${later}.00`);
    await tap();
    expect(phone.job?.charges).toMatchObject([{ ...metered, quantity: later }]);
  });

  it('charges a street hire from its beginning, however late the server makes a job of it', async () => {
    TestBed.resetTestingModule();
    phone = new OnJobPhone(JobFareMeter);
    await phone.signOn({ fareMeterIsEnabled: true, countryCode: 'GBR', showFlagDownBtn: 'Y' });
    await TestBed.inject(FlagDownService).sendFlagDown();
    const { text } = await phone.openPage();
    await phone.wait(300 * second);
    await phone.update(dayTariff);
    await phone.wait(second);
    // 300 seconds are 180 beyond the first 120, so two units of 150 have begun: £3 + £2. Counted
    // from the update, it would be only £3.
    expect(text()).toContain('£5.00');
  });

  // The last leg can begin without a tap. Completing the payment at index 2 leads to the last of
  // four stops; an update without the via leaves two stops, so index 1 becomes the last while the
  // passenger is on board.
  it.each([
    ['as the passenger gets in', {}, { jobProgression: ARRIVED }, (tap: () => Promise<void>) => tap()],
    [
      'with the payment before it',
      { ...journeys, ML: [0, 1, 0, 1], PX: [0, 0, -1, -1] },
      { jobProgression: PAY, currentDestinationIndex: 2 },
      () => TestBed.inject(JobUpdateService).completePayment(phone.job as ActiveJob),
    ],
    [
      'with the end of the last via',
      withVia,
      { jobProgression: POB, currentDestinationIndex: 1 },
      () => phone.update({}),
    ],
  ])('asks for the next job as soon as the last leg begins, be it %s', async (_, fields, record, begin) => {
    phone.configure({ fojIsDefault: 'Y' });
    phone.accept(fields, record);
    const { tap } = await phone.openPage();
    const reports: unknown[] = [];
    phone.appState.driverStatus.subscribe(
      ({ notify, isPOB, isFollowOnJobRequired }) => notify && reports.push([isPOB, isFollowOnJobRequired]),
    );
    await begin(tap);
    await phone.wait(second);
    // A single report with both flags: the wish goes out together with the boarding, not in a
    // second report after it.
    expect(reports).toEqual([[true, true]]);
  });

  it('keeps the wish for a next job when another journey joins', async () => {
    phone.configure({ fojIsDefault: 'Y' });
    phone.accept();
    await phone.openPage();
    const followOn = TestBed.inject(FollowOnWishService);
    followOn.setWantsFollowOnJob(false);
    // The job gets a new number but contains the old one, 1234. Treated as a new job, it would
    // fall back to the fleet's default and undo the driver's choice.
    await phone.update({ ...journeys, JN: 900, MI: [1234, 8] });
    expect(phone.job?.id).toBe(900);
    expect(followOn.wantsFollowOnJob.value).toBe(false);
  });

  it('leaves for home when there is no job', async () => {
    await phone.openPage();
    expect(phone.navigation.navigateRoot).toHaveBeenCalledWith('/home');
  });

  it('serves the stops at one address together, and goes on to the register by itself', async () => {
    // The hook lets the arrival pass and names the register as next, but holds back every other
    // step. So the job stays at ARRIVED even though boarding is tried.
    const pass = vi.fn<(step: ProgressionStep) => HookOutcome>(({ state }) =>
      state === ARRIVED ? { isRegisterNext: true } : 'stay',
    );
    TestBed.resetTestingModule();
    phone = new OnJobPhone({ provide: PROGRESSION_HOOKS, useValue: [{ pass }] });
    await phone.signOn();
    phone.accept({ ...withVia, PA: ['School', 'School'], PX: [0, 0, -1], MPR: true, ADDIR: true });
    const { tap, nextAction } = await phone.openPage();
    await tap();
    expect(phone.job).toMatchObject({ jobProgression: ARRIVED, currentDestinationIndex: 1 });
    expect(phone.job?.stops?.map(({ arrivedTime }) => !!arrivedTime)).toEqual([true, true, false]);
    // One tap brings a single call for the arrival at both stops, then one for boarding that
    // nobody tapped for.
    expect(pass.mock.calls.map(([{ state }]) => state)).toEqual([ARRIVED, POB]);
    expect(nextAction()).toBe('Take Register');
  });
});
