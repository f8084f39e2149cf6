/*
 * Runs CardPaymentService against a fake terminal to check that passengers aren't charged twice
 * and that a late or unclear payment reaches the driver. The fake answers from `records`, which
 * maps a transaction id to a record or a failure, so a test sets what a charge returns apart from
 * what the terminal later says of it. Ids show the attempt: J812 is the first for job 812, J812x1
 * the second. Time is faked: a test starts `take` or `check`, moves the clock with `wait`, then
 * compares the ids charged (`asked`) and the alerts shown (`told`).
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';

import { AlertOptions, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { BluetoothPermissionService } from '../app/device/bluetooth-permission.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverConfig } from '../dispatch/model/driver-config';
import { JobUpdateService } from '../jobs/job-update.service';
import { createJobCompleteMessage } from '../jobs/messages/job-complete-message';
import { ActiveJob, JobProgression, JobRecord, PaymentMethod, StopOrder } from '../jobs/model/active-job';
import { SumupTerminal, TerminalPayment, TerminalTransaction } from '../platform/sumup-terminal';
import { CardPaymentService } from './card-payment.service';
import { ForgottenPaymentService } from './forgotten-payment.service';
import { CardOutcome, failureOf } from './model/card-payment';
import { nameOf, SumupErrorCode } from './model/terminal-error';

/**
 * Equals the service's `patience` and exceeds its limits for ending a payment (5 s) and for asking
 * its outcome (30 s), so waiting this long lets those run out.
 */
const minute = 60_000;
const stopOf = (movementOrdinal: number, order: StopOrder) => ({ movementOrdinal, order });
const movement = (movementJobId: number) => ({
  movementJobId,
  needsTicketNum: false,
  isCourier: false,
  isPaxReg: false,
});

describe('a card payment', () => {
  let payments: CardPaymentService;
  let store: DeviceStoreService;
  // Answers for the coming token requests, taken from the front. Once the list is empty, a request
  // gets the token 'T'.
  let tokens: (() => Promise<{ accessToken: string }>)[];
  let told: AlertOptions[];
  /** What the terminal has on record, or throws. */
  let records: Record<string, unknown>;
  // Reaches the service as a function, so closing the dialog in the middle of a payment is noticed
  // there.
  let isOpen: boolean;
  // Read when `total` is called, not when `take` is, so a test can change it while the terminal
  // gets ready.
  let price: number;
  const total = async () => price;
  let last: CardOutcome | undefined;

  // One object serves the whole suite, so its recorded calls must be cleared before each test.
  const terminal = {
    setupWithAPIKey: vi.fn(async () => undefined),
    login: vi.fn(async () => undefined),
    logout: vi.fn<() => Promise<void>>(async () => undefined),
    isLoggedIn: vi.fn(async () => true),
    prepareTerminal: vi.fn(async () => undefined),
    makePayment: vi.fn<(payment: TerminalPayment) => Promise<{ success: boolean }>>(),
    getTransactionHistory: vi.fn(async (id: string) => {
      // An id without an entry fails like a transaction that the terminal doesn't know. For the
      // passenger's own attempts that means unpaid, unless the terminal had called the payment
      // authorised.
      const record = records[id] ?? SumupErrorCode.INVALID_PARAMETER;
      // What has no `status` is thrown as it stands, so an entry can be a number, a name, an
      // object or an Error.
      if (typeof record !== 'object' || !('status' in (record as object))) {
        throw record;
      }
      return record as TerminalTransaction;
    }),
    getReceiptDetails: vi.fn(async () => ({
      cardNumber: '4242',
      authCode: 'A1',
      deviceId: 'D',
      expiry: '12/27',
    })),
  };
  // The amount is fixed, whatever was charged. Alerts about a late payment therefore say 12.50.
  const record = (status: string) => ({ status, amount: 12.5, cardNumber: '4242' });
  // Writes the record before it answers, because the service asks for the record as soon as
  // `makePayment` has ended.
  const accept = async ({ foreignTxId }: TerminalPayment) => {
    records[foreignTxId] = record('SUCCESSFUL');
    return { success: true };
  };
  const decline = async ({ foreignTxId }: TerminalPayment) => {
    records[foreignTxId] = record('FAILED');
    return { success: false };
  };

  // With 0 ms the clock stands still, but pending promises and timers that are due get to run.
  const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
  // Read from the store on each call, as tests update or replace the job between steps.
  const held = () => store.activeJob.value as ActiveJob;
  // By default a cash job at the payment stage, which can still be paid by card. `more` comes last
  // and overrides that.
  const hold = (more: JobRecord = {}) =>
    store.setActiveJob(
      ActiveJob.init({
        id: 812,
        movements: [movement(812)],
        stops: [stopOf(0, StopOrder.DROPOFF)],
        paymentMethod: PaymentMethod.CASH,
        jobProgression: JobProgression.PAY,
        ...more,
      }),
    );
  /** Gives whether the passenger has paid. */
  const take = async () => {
    last = await payments.take(held(), total, () => isOpen);
    return last.kind === 'paid';
  };
  const check = async () => (await payments.outcome(held())).kind;
  const asked = () => terminal.makePayment.mock.calls.map(([{ foreignTxId }]) => foreignTxId);
  const failure = () => nameOf(failureOf(last));

  beforeEach(() => {
    // Comes before the service is created, so that the timers it starts obey `wait`.
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.clearAllMocks();
    // Clearing the calls leaves implementations in place, so a test that declines throughout would
    // otherwise affect the next one.
    terminal.makePayment.mockImplementation(accept);
    tokens = [];
    told = [];
    records = {};
    isOpen = true;
    price = 12.5;
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: SumupTerminal, useValue: terminal },
        { provide: BluetoothPermissionService, useValue: { hasRequiredPermissions: async () => true } },
        {
          provide: JobUpdateService,
          useValue: { authTokenFromVEXO: () => (tokens.shift() ?? (async () => ({ accessToken: 'T' })))() },
        },
        { provide: AlertPresenterService, useValue: { show: (alert: AlertOptions) => told.push(alert) } },
      ],
    });
    payments = TestBed.inject(CardPaymentService);
    store = TestBed.inject(DeviceStoreService);
    store.watchChanges();
  });

  afterEach(() => {
    vi.useRealTimers();
    // A job left in storage could otherwise turn up in the next test.
    localStorage.clear();
  });

  // Failures may also arrive as an Error that carries its code as an extra property, here even as
  // a string.
  const bridgeError = (code: unknown) => Object.assign(new Error('No route'), { code });
  // Two attempts so far, J812 and J812x1. A further one would be J812x2.
  const details = { chipPinAuthAttempts: 2 } as JobRecord['chipAndPinDetails'];

  it.each([
    ['a number', SumupErrorCode.NETWORK_ERROR, 'NETWORK_ERROR'],
    ['a name', 'TRANSACTION_TIMEOUT', 'TRANSACTION_TIMEOUT'],
    ['a record', { code: 20, error: '' }, 'NETWORK_ERROR'],
    ['an error of the bridge', bridgeError('13'), 'TRANSACTION_TIMEOUT'],
    ['an error without a code', new Error('Oops'), 'TRANSACTION_FAILED'],
    ['a token that has run out', SumupErrorCode.INVALID_TOKEN, 'INVALID_TOKEN'],
  ])('charges nothing while an earlier attempt has no answer: %s', async (_, noAnswer, name) => {
    // Runs twice per case, with the first and then the second attempt silent while the other has
    // plainly failed. One unanswered attempt is enough to stop the charge, wherever it stands in
    // the order.
    hold({ chipAndPinDetails: details });
    for (const silent of ['J812', 'J812x1']) {
      // The computed key comes last and replaces one of the two failed records.
      records = { J812: record('FAILED'), J812x1: record('FAILED'), [silent]: noAnswer };
      expect(await take()).toBe(false);
      expect(failure()).toBe(name);
    }
    expect(asked()).toEqual([]);
  });

  it('charges nothing without a token to ask for the earlier attempts', async () => {
    hold({ chipAndPinDetails: details });
    // Serves one request. The second `take` fetches a token again, since the service forgets its
    // token after each, and gets the default.
    tokens = [() => Promise.reject({ code: SumupErrorCode.INVALID_TOKEN, error: '', tokenFromVEXO: true })];
    expect(await take()).toBe(false);
    expect(asked()).toEqual([]);
    // Once the terminal knows of neither.
    expect(await take()).toBe(true);
    expect(asked()).toEqual(['J812x2']);
  });

  it('takes an authorised payment for lost only when its record says so', async () => {
    hold();
    // Says yes but leaves no record, so the money may have been taken although J812 can't be
    // found.
    terminal.makePayment.mockResolvedValueOnce({ success: true });
    // The first round fails when the new charge is looked up, the second when J812 is checked as
    // an earlier attempt. So the second asks for no money.
    for (let attempt = 0; attempt < 2; attempt++) {
      expect(await take()).toBe(false);
      expect(failure()).toBe('INVALID_PARAMETER');
    }
    expect(await check()).toBe('unclear');
    // A definite failure frees the way for J812x1.
    records['J812'] = record('FAILED');
    expect(await take()).toBe(true);
    expect(asked()).toEqual(['J812', 'J812x1']);
  });

  it('is for what the journey costs when the terminal is ready, each time', async () => {
    hold();
    terminal.makePayment.mockImplementationOnce(decline);
    // The price rises while the terminal is being prepared. As the amount is read after that, 18.4
    // is charged and not the 12.5 that held when `take` began.
    terminal.prepareTerminal.mockImplementationOnce(async () => void (price = 18.4));
    expect(await take()).toBe(false);
    price = 12;
    expect(await take()).toBe(true);
    expect(terminal.makePayment.mock.calls.map(([{ amount }]) => amount)).toEqual([18.4, 12]);
  });

  it('has each attempt on the phone before the terminal hears of it', async () => {
    hold();
    let stored: string | null = null;
    // Looks at the storage from inside the charge. If the count were stored later, an app that
    // stopped during the payment would have no trace of J812 to check.
    terminal.makePayment.mockImplementationOnce((payment) => {
      stored = localStorage.getItem('ACTIVE_JOB');
      return accept(payment);
    });
    await take();
    // If nothing was stored, parsing the empty text throws and the test fails.
    expect(JSON.parse(stored ?? '')).toMatchObject({ chipAndPinDetails: { chipPinAuthAttempts: 1 } });
  });

  it('is joined by the next dialog, and goes on without any', async () => {
    hold();
    let pay: () => void = () => undefined;
    // Holds the charge open until `pay` is called; the record is written then too, so nobody can
    // find it earlier.
    terminal.makePayment.mockImplementationOnce(
      (payment) => new Promise((resolve) => (pay = () => resolve(accept(payment)))),
    );
    const first = take();
    // Lets the first call get as far as the charge. Without one under way, the second would have
    // nothing to join.
    await wait();
    const second = take();
    isOpen = false;
    store.updateActiveJob(held(), { paymentMethod: PaymentMethod.CARD });
    // Logging out doesn't stop this fake payment. `end` then waits up to 5 s for its outcome, and
    // `pay` comes within that time.
    const end = check();
    await wait();
    pay();
    expect(await Promise.all([first, second, end])).toEqual([true, true, 'paid']);
    expect(asked()).toEqual(['J812']);
  });

  it.each([
    ['the dialog is closed', () => (isOpen = false)],
    ['the job is cancelled', () => store.clearActiveJob()],
    ['the card from the booking pays', () => hold({ paymentMethod: PaymentMethod.CARD })],
  ])('is not asked for when %s while the terminal gets ready', async (_, change) => {
    hold();
    // The change falls between the start of `take` and the last check in `begin`, which throws
    // before the attempt reaches the terminal.
    terminal.prepareTerminal.mockImplementationOnce(async () => void change());
    expect(await take()).toBe(false);
    expect(asked()).toEqual([]);
  });

  describe('for which the terminal takes its time', () => {
    let answer: (result: { success: boolean }) => void;
    let payment: Promise<boolean>;
    // The record has to be there before the answer, as the service looks it up at once.
    const pay = async () => {
      records['J812'] = record('SUCCESSFUL');
      answer({ success: true });
      await wait();
    };
    // Closing the dialog alone doesn't stop the terminal; `end` logs it out and waits a short
    // while for the charge.
    const leave = () => {
      isOpen = false;
      return payments.end();
    };

    beforeEach(async () => {
      hold();
      // `answer` settles the charge later. Until then the terminal seems to wait for a card.
      terminal.makePayment.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
      payment = take();
      // Stops 1 ms short of `patience`, so `isSlow` is still false when a test begins.
      await wait(minute - 1);
      // From here on the first logout on record is one that the test itself has caused.
      terminal.logout.mockClear();
    });

    it('waits, and lets the driver leave after a minute', async () => {
      expect(payments.isSlow()).toBe(false);
      await wait(1000);
      expect(payments.isSlow()).toBe(true);
      // The charge has no time limit: eleven minutes in, it can still be paid, and the next stage
      // sets `isSlow` back to false.
      await wait(10 * minute);
      await pay();
      expect([await payment, payments.isSlow(), told]).toEqual([true, false, []]);
    });

    it('asks the same passenger for no money twice', async () => {
      void leave();
      await wait(minute);
      // The old charge is for the same journey, so this call waits for it and then finds J812
      // paid. `isOpen` is false by now, hence a condition of its own.
      const next = payments.take(held(), total, () => true);
      await wait(minute);
      await pay();
      expect([(await next).kind, asked()]).toEqual(['paid', ['J812']]);
    });

    it('ends with the login, and can begin anew then', async () => {
      // Here the logout itself ends the charge. With no record and no authorisation J812 counts as
      // unpaid, so J812x1 may follow.
      terminal.logout.mockImplementationOnce(async () => answer({ success: false }));
      await leave();
      isOpen = true;
      expect(await take()).toBe(true);
      expect([asked(), told]).toEqual([['J812', 'J812x1'], []]);
    });

    // In the last case the logout hangs, `end` gives up after 5 s and returns false, and `check`
    // turns "unpaid" into "unclear", since the card could still be charged.
    it.each<[string, unknown, () => Promise<void>, string]>([
      ['has the money', record('SUCCESSFUL'), async () => undefined, 'paid'],
      ['has none', undefined, async () => undefined, 'unpaid'],
      ['has none yet, and goes on', undefined, () => new Promise<void>(() => undefined), 'unclear'],
    ])('is asked about before the driver takes cash: the terminal %s', async (_, found, logout, kind) => {
      terminal.logout.mockImplementationOnce(logout);
      records['J812'] = found;
      isOpen = false;
      const end = check();
      // Covers 5 s for the logout and 5 s for the charge to end, and stays below the 30 s after
      // which `outcome` gives up.
      await wait(10_000);
      expect(await end).toBe(kind);
      // In the opposite order, a payment could go through just after the terminal had said that
      // there was none.
      expect(terminal.logout.mock.invocationCallOrder[0]).toBeLessThan(
        terminal.getTransactionHistory.mock.invocationCallOrder[0],
      );
    });

    it.each([
      ['has taken cash', () => store.clearActiveJob()],
      ['is about to', () => void leave()],
    ])('is not lost when it goes through after all, and the driver %s', async (_, change) => {
      // Both ways leave the charge hanging, and it succeeds a minute later. The driver must hear
      // of it, having taken or being about to take cash for the same ride.
      change();
      await wait(minute);
      await pay();
      expect(told).toMatchObject([{ message: { params: { job: 812, amount: '€12.50' } } }]);
    });

    it('is told of, with the job gone, when the terminal cannot say what came of it', async () => {
      store.clearActiveJob();
      records['J812'] = SumupErrorCode.NETWORK_ERROR;
      answer({ success: false });
      await wait();
      expect(told).toMatchObject([{ message: { key: 'jobPayment.cardCharge.lateUnknown' } }]);
    });

    it('is told in the money of the fleet when the shift has ended with the job', async () => {
      const appState = TestBed.inject(AppStateService);
      appState.setSession({ driverConfig: { countryCode: 'GBR', jobConfig: {} } as DriverConfig });
      store.clearActiveJob();
      // No driver configuration is left when the payment succeeds, yet the amount must still be in
      // pounds.
      appState.setSession({ driverConfig: null });
      await pay();
      expect(told).toMatchObject([{ message: { params: { job: 812, amount: '£12.50' } } }]);
    });

    it.each([
      ['ends', async () => undefined],
      ['never answers', () => new Promise<void>(() => undefined)],
    ])('keeps nobody else from paying when the terminal %s', async (_, logout) => {
      // A logout without an answer is dropped after 5 s. Otherwise it would hold up the queue in
      // `inTurn`, and with it the payment for job 900.
      terminal.logout.mockImplementationOnce(logout);
      isOpen = false;
      hold({ id: 900, movements: [movement(900)] });
      const next = payments.take(held(), total, () => true);
      await wait(minute);
      expect([(await next).kind, asked()]).toEqual(['paid', ['J812', 'J900']]);
      // The card is not to pay for the passenger before.
      expect(terminal.logout.mock.invocationCallOrder[0]).toBeLessThan(
        terminal.setupWithAPIKey.mock.invocationCallOrder[1],
      );
    });
  });

  it.each([
    ['paid', record('SUCCESSFUL'), 'late'],
    ['never to be found', undefined, 'lateUnknown'],
  ])('begins anew for each passenger of a shared job, with the last one %s', async (_, found, text) => {
    hold({
      isSharedJob: true,
      movements: [movement(813), movement(814)],
      stops: [stopOf(0, StopOrder.DROPOFF), stopOf(1, StopOrder.DROPOFF)],
      paymentMethod: [PaymentMethod.CASH, PaymentMethod.CASH],
    });
    // Authorised, but the record can't be fetched, so J813 stays unclear.
    terminal.makePayment.mockResolvedValueOnce({ success: true });
    records['J813'] = SumupErrorCode.NETWORK_ERROR;
    expect(await take()).toBe(false);
    const [first, second] = held().movements ?? [];
    store.updateActiveJob(held(), {
      currentDestinationIndex: 1,
      movements: [{ ...first, completedAt: 1 }, second],
    });
    // The attempt for 813 must not be reported with the journey of 814.
    expect(createJobCompleteMessage(held(), []).cpAuthAttempts).toBeUndefined();

    // The unclear J813 still holds up the next passenger, so nothing is charged here.
    expect(await take()).toBe(false);
    // Unlike for the same passenger, an authorised payment that can't be found no longer blocks
    // the charge for the next one; the driver is told instead.
    records['J813'] = found;
    expect(await take()).toBe(true);
    expect(told).toMatchObject([{ message: { key: `jobPayment.cardCharge.${text}`, params: { job: 813 } } }]);
    expect(asked()).toEqual(['J813', 'J814']);
    expect(createJobCompleteMessage(held(), [])).toMatchObject({ cpAuthOk: true, cpAuthAttempts: 1 });
  });

  it('stays paid, whatever another attempt has come to', async () => {
    hold({ chipAndPinDetails: details });
    // One successful attempt settles the journey, though the later one was cancelled.
    records = { J812: record('SUCCESSFUL'), J812x1: record('CANCELLED') };
    expect(await take()).toBe(true);
    // The terminal can't find it for a moment, then the fleet gives the money back.
    records['J812'] = SumupErrorCode.GATEWAY_ERROR;
    // An unclear answer doesn't undo a payment already stored with the job. The 12.5 is reported
    // as '1250'.
    expect(await check()).toBe('paid');
    expect(createJobCompleteMessage(held(), [])).toMatchObject({ cpAuthOk: true, cpAuthAmount: '1250' });
    // A refund is a definite answer, so it does replace the stored payment.
    records['J812'] = record('REFUNDED');
    expect(await check()).toBe('unpaid');
    expect(createJobCompleteMessage(held(), [])).toMatchObject({ cpAuthOk: false, cpAuthAmount: '0' });
  });

  it('is told to the driver when the same passenger has paid twice', async () => {
    hold({
      isSharedJob: true,
      movements: [movement(813), movement(814)],
      stops: [0, 1, 0].map((ordinal) => stopOf(ordinal, StopOrder.DROPOFF)),
      paymentMethod: [PaymentMethod.CASH, PaymentMethod.CASH],
    });
    let answer: (result: { success: boolean }) => void = () => undefined;
    terminal.makePayment.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    void take();
    await wait();
    // While J813 hangs without a record, J814 is charged and then J813x1, as J813 counts as unpaid
    // until it is found.
    for (const currentDestinationIndex of [1, 2]) {
      store.updateActiveJob(held(), { currentDestinationIndex });
      const next = take();
      await wait(minute);
      expect(await next).toBe(true);
    }
    expect([asked(), told]).toEqual([['J813', 'J814', 'J813x1'], []]);
    // Now J813 succeeds as well, so 813 has paid with both J813 and J813x1.
    records['J813'] = record('SUCCESSFUL');
    answer({ success: true });
    await wait();
    // Once, however often the terminal is asked.
    expect(await check()).toBe('paid');
    expect(told).toMatchObject([{ message: { params: { job: 813, amount: '€12.50' } } }]);
  });

  it.each([
    ['paid', 'late', accept],
    ['unclear', 'lateUnknown', async () => Promise.reject(SumupErrorCode.RAW_ERROR)],
  ])('is told to the driver when the job is cancelled before it was reported: %s', async (_, text, pay) => {
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    TestBed.inject(ForgottenPaymentService).onReady();
    terminal.makePayment.mockImplementationOnce(pay);
    // `accept` overwrites this with a successful record. In the unclear case it stays, and J812
    // can't be settled.
    records['J812'] = SumupErrorCode.NETWORK_ERROR;
    hold();
    await take();
    // While the job is held, the payment can still be reported with it, so there is no alert yet.
    expect(told).toEqual([]);
    store.clearActiveJob();
    await vi.waitFor(() =>
      expect(told).toMatchObject([{ message: { key: `jobPayment.cardCharge.${text}` } }]),
    );
  });

  it('leaves no dialog waiting that has taken the place of another', async () => {
    hold({ chipAndPinDetails: details });
    // The check's question about J812 gets no answer and occupies the queue, behind which both
    // dialogs then wait.
    terminal.getTransactionHistory.mockImplementationOnce(() => new Promise(() => undefined));
    void check();
    let isFirstOpen = true;
    void payments.take(held(), total, () => isFirstOpen);
    await wait();
    // Closed while it waits, the first dialog must charge nothing once its turn comes.
    isFirstOpen = false;
    const next = take();
    await wait(minute);
    expect(await next).toBe(true);
  });

  it.each([
    ['has lost its login', async () => false, 2],
    ['is logged in', async () => true, 1],
    ["doesn't say whether it is logged in", () => Promise.reject(new Error()), 1],
  ])('that fails is tried again by itself once if the terminal %s', async (_, isLoggedIn, attempts) => {
    hold();
    terminal.makePayment.mockImplementation(decline);
    // This is asked after a plain failure. Just a clear "no" leads to a second attempt, and
    // `isRetry` prevents a third.
    terminal.isLoggedIn.mockImplementation(isLoggedIn);
    expect(await take()).toBe(false);
    expect(asked()).toHaveLength(attempts);
  });

  it('counts only with its record', async () => {
    hold();
    // First the terminal reports success but records a failure, then it throws but records a
    // success. Both times the record decides.
    terminal.makePayment.mockImplementationOnce(async (payment) => {
      await decline(payment);
      return { success: true };
    });
    expect(await take()).toBe(false);
    expect(failure()).toBe('TRANSACTION_FAILED');
    terminal.makePayment.mockImplementationOnce(async (payment) => {
      await accept(payment);
      throw SumupErrorCode.RAW_ERROR;
    });
    expect(await take()).toBe(true);
  });
});
