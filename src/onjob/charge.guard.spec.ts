/*
 * Checks what the guard decides for a job at the payment stage: open the page, complete the job
 * and go home, or stay. OnJobPhone plays the device and the server side, so the tests can
 * configure settings, accept a job, deliver messages and count the PD messages sent. The guard is
 * started without being awaited, and its outcome is read after the fake clock has moved on.
 */
import { TestBed } from '@angular/core/testing';
import { RedirectCommand } from '@angular/router';

import { JobProgression, JobRecord, StopOrder } from '../jobs/model/active-job';
import { Platform } from '../platform/platform';
import { ChargeGuard } from './charge.guard';
import { OnJobPhone } from './testing/on-job-phone';

const second = 1000;
const fare = '1¦Fare¦1¦1¦£¦¦¦¦1¦';
/**
 * The state that the guard demands; without it canActivate ends at its first check.
 */
const atPayment = { jobProgression: JobProgression.PAY, currentDestinationIndex: 1 };
/** A card that was given at the booking. */
const card = { PM: 'CCARD', CCN: '4242', CCE: '12/27' };

describe('ChargeGuard', () => {
  let phone: OnJobPhone;

  beforeEach(async () => {
    // Lets the 30 seconds of waiting further down pass at once.
    vi.useFakeTimers();
    vi.spyOn(console, 'error').mockReturnValue();
    phone = new OnJobPhone();
    await phone.signOn();
  });
  afterEach(() => void vi.useRealTimers());

  /** Gives where the way to the payment leads, once it leads anywhere. */
  const pay = () => {
    // Filled in later: end stays undefined while the guard is undecided, so a test can act in
    // between.
    const outcome: { end?: string | boolean } = {};
    void TestBed.inject(ChargeGuard)
      .canActivate()
      .then((result) => {
        // A redirect is turned into its path, so that it can be compared with '/home'.
        outcome.end = result instanceof RedirectCommand ? String(result.redirectTo) : (result as boolean);
      });
    return outcome;
  };

  const standard = { shouldUseStandardCharges: true };
  const street = { ...standard, isFlagDownJob: true };
  const signed = { requiresSignature: true };
  // Two drop-offs of one courier movement, the first with a count of 0. With 2 for the second
  // there is something to sign for, with 0 there is not.
  const handedOver = (countOut: number): JobRecord => ({
    ...signed,
    movements: [{ isCourier: true, isPaxReg: false, needsTicketNum: false }],
    stops: [0, countOut].map((count) => ({ order: StopOrder.DROPOFF, movementOrdinal: 0, countOut: count })),
  });

  // Each row gives a name, the fields of the job, the settings, the additions to the job's record
  // and whether the page should open.
  it.each<[string, object, object, JobRecord, boolean]>([
    ['a charge', { CG: [fare] }, {}, {}, true],
    ['nothing', {}, {}, {}, false],
    ['standard charges', {}, { stdChargeCash: [fare] }, standard, true],
    ['standard charges for others', {}, { stdChargeAccount: [fare] }, standard, false],
    ['a street hire', {}, { stdChargeCash: [fare] }, street, false],
    ['a street hire whose fare counts', {}, { stdChargeCash: [fare], mustEnterCashFare: 'Y' }, street, true],
    ['a street hire that a card can pay', {}, { stdChargeCash: [fare], cpDeviceType: 'X' }, street, true],
    ['charges for a card alone', {}, { stdChargeCp: [fare], cpDeviceType: 'X' }, standard, true],
    ['charges for a card, and no terminal', {}, { stdChargeCp: [fare] }, standard, false],
    ['something to sign', {}, {}, signed, true],
    ['a card that may be charged', {}, {}, { openCardAttempts: [{ journey: 1234, number: 1 }] }, true],
    ['parcels to sign for', {}, {}, handedOver(2), true],
    ['no parcels to sign for', {}, {}, handedOver(0), false],
  ])('opens the payment page for %s as it should', async (_, fields, settings, record, isOpen) => {
    // The guard passes this flag on to the payment rules.
    Object.assign(TestBed.inject(Platform), { isDevice: true });
    phone.configure(settings as Record<string, string>);
    phone.accept(fields, { ...atPayment, ...record });
    const outcome = pay();
    await phone.wait(0);
    // Gives true for an open page and '/home' otherwise.
    expect(outcome.end).toBe(isOpen || '/home');
    // A job that needs no page is completed with exactly one PD, and an opened page sends none.
    expect(phone.sent('PD')).toHaveLength(isOpen ? 0 : 1);
  });

  it('completes the job, and has the driver booked on again', async () => {
    phone.configure({ bookOnAfterPd: 'Y' });
    phone.accept({}, { ...atPayment, distance: 5000 });
    const outcome = pay();
    await phone.wait(0);
    expect(phone.sent('PD')).toMatchObject([{ JN: 1234, TDM: 5000 }]);
    // No card was given with this job, so no payment method may be sent.
    expect(phone.sent('PD')[0]).not.toHaveProperty('PM');
    expect([outcome.end, phone.job]).toEqual(['/home', null]);
    expect(phone.appState.driverStatus.value).toMatchObject({
      wantsBookingOn: true,
      isPOB: false,
      notify: true,
    });
  });

  it('leaves the driver on the page while others ride on', async () => {
    phone.accept(
      { MI: [7, 8], DA: ['Station', 'Airport'], ML: [0, 0, 1], PX: [0, -1, -1] },
      { ...atPayment, isSharedJob: true },
    );
    const outcome = pay();
    await phone.wait(0);
    // The completion succeeds, yet a job is still active afterwards, so the guard stays on the
    // page instead of redirecting.
    expect(outcome.end).toBe(false);
    expect(phone.job).toMatchObject({ jobProgression: JobProgression.POB, currentDestinationIndex: 2 });
    // Staying is no failure here, so nothing is reported.
    expect(phone.alerts.show).not.toHaveBeenCalled();
  });

  // The function in each row brings the failure about; the last column is the message expected
  // under the common header.
  it.each<[string, object, object, () => Promise<void> | void, unknown]>([
    ['the link is down', {}, {}, () => phone.dropLink(), 'error.websocket.toast.jobUpdate'],
    [
      'the server stays silent',
      {},
      { allowProgressToComplete: 'N' },
      () => undefined,
      'error.websocket.toast.jobUpdate',
    ],
    [
      'the card is declined',
      card,
      {},
      () => phone.receive('CCA', { JN: 1234, CCAO: false, CCAT: 'No funds' }),
      { text: 'No funds' },
    ],
  ])('keeps the job and tells why when %s', async (_, fields, settings, fail, message) => {
    phone.configure(settings as Record<string, string>);
    phone.accept(fields, atPayment);
    // A broken link has to be down before the guard starts, whereas the declined card must arrive
    // once the request is out. Hence the second call below.
    if (message === 'error.websocket.toast.jobUpdate') {
      await fail();
    }
    const outcome = pay();
    await phone.wait(0);
    await fail();
    // Long enough for a silent server to count as a failure.
    await phone.wait(30 * second);
    // Comparing all calls also rules out a second message.
    expect(phone.alerts.show.mock.calls).toEqual([[{ header: 'error.websocket.jobCompleteError', message }]]);
    expect(outcome.end).toBe(false);
    expect(phone.job?.jobProgression).toBe(JobProgression.PAY);
  });

  it('leaves the word to the control centre when that has ended the job meanwhile', async () => {
    phone.configure({ allowProgressToComplete: 'N' });
    phone.accept({}, atPayment);
    const outcome = pay();
    // Lets the completion start before the job is ended from outside.
    await phone.wait(0);
    await phone.receive('JC', { JN: 1234, REA: 'Account closed' });
    expect(outcome.end).toBe(false);
    // The notice about the closed account is the only one; the guard adds none of its own.
    expect(phone.alerts.show.mock.calls).toMatchObject([[{ message: { text: 'Account closed' } }]]);
  });

  it('has nothing to do with a job that is still on the way', async () => {
    // The job has a charge but is not at the payment stage, which is checked first.
    phone.accept({ CG: [fare] });
    const outcome = pay();
    await phone.wait(0);
    expect(outcome.end).toBe(false);
  });
});
