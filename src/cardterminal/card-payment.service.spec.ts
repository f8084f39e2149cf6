import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';

import { AlertOptions, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { BluetoothPermissionService } from '../app/device/bluetooth-permission.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { createJobCompleteMessage } from '../jobs/messages/job-complete-message';
import { ActiveJob, JobProgression, JobRecord, PaymentMethod, StopOrder } from '../jobs/model/active-job';
import { SumupTerminal, TerminalPayment, TerminalTransaction } from '../platform/sumup-terminal';
import { CardPaymentService } from './card-payment.service';
import { ForgottenPaymentService } from './forgotten-payment.service';
import { ChipPinAuthStage } from './model/card-payment';
import { nameOf, SumupErrorCode } from './model/terminal-error';

const { FAILED, CONFIRMED } = ChipPinAuthStage;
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
  let tokens: (() => Promise<{ accessToken: string }>)[];
  let told: AlertOptions[];
  /** What the terminal has on record, or throws. */
  let records: Record<string, unknown>;
  let isOpen: boolean;

  const terminal = {
    setupWithAPIKey: vi.fn(async () => undefined),
    login: vi.fn(async () => undefined),
    logout: vi.fn(async () => undefined),
    isLoggedIn: vi.fn(async () => true),
    prepareTerminal: vi.fn(async () => undefined),
    makePayment: vi.fn<(payment: TerminalPayment) => Promise<{ success: boolean }>>(),
    getTransactionHistory: vi.fn(async (id: string) => {
      const record = records[id] ?? SumupErrorCode.INVALID_PARAMETER;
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
  const record = (status: string) => ({ status, amount: 12.5, cardNumber: '4242' });
  const accept = async ({ foreignTxId }: TerminalPayment) => {
    records[foreignTxId] = record('SUCCESSFUL');
    return { success: true };
  };
  const decline = async ({ foreignTxId }: TerminalPayment) => {
    records[foreignTxId] = record('FAILED');
    return { success: false };
  };

  const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
  const held = () => store.activeJob.value as ActiveJob;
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
  const take = () => payments.take(held(), 12.5, () => isOpen);
  const asked = () => terminal.makePayment.mock.calls.map(([{ foreignTxId }]) => foreignTxId);
  const outcome = () => {
    const { stage, failure } = payments.payment() ?? {};
    return failure ? nameOf(failure) : stage;
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.clearAllMocks();
    terminal.makePayment.mockImplementation(accept);
    tokens = [];
    told = [];
    records = {};
    isOpen = true;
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
    localStorage.clear();
  });

  const bridgeError = (code: unknown) => Object.assign(new Error('No route'), { code });
  const details = { chipPinAuthAttempts: 2 } as JobRecord['chipAndPinDetails'];

  it.each([
    ['a number', SumupErrorCode.NETWORK_ERROR, 'NETWORK_ERROR'],
    ['a name', 'TRANSACTION_TIMEOUT', 'TRANSACTION_TIMEOUT'],
    ['a record', { code: 20, error: '' }, 'NETWORK_ERROR'],
    ['an error of the bridge', bridgeError('13'), 'TRANSACTION_TIMEOUT'],
    ['an error without a code', new Error('Oops'), 'TRANSACTION_FAILED'],
    ['a token that has run out', SumupErrorCode.INVALID_TOKEN, 'INVALID_TOKEN'],
  ])('charges nothing while an earlier attempt has no answer: %s', async (_, failure, name) => {
    hold({ chipAndPinDetails: details });
    for (const silent of ['J812', 'J812x1']) {
      records = { J812: record('FAILED'), J812x1: record('FAILED'), [silent]: failure };
      expect(await take()).toBe(false);
      expect(outcome()).toBe(name);
    }
    expect(asked()).toEqual([]);
  });

  it('charges nothing without a token to ask for the earlier attempts', async () => {
    hold({ chipAndPinDetails: details });
    tokens = [() => Promise.reject({ code: SumupErrorCode.INVALID_TOKEN, error: '', tokenFromVEXO: true })];
    expect(await take()).toBe(false);
    expect(asked()).toEqual([]);
    // Once the terminal knows of neither.
    expect(await take()).toBe(true);
    expect(asked()).toEqual(['J812x2']);
  });

  it('takes an authorised payment for lost only when its record says so', async () => {
    hold();
    terminal.makePayment.mockResolvedValueOnce({ success: true });
    for (let attempt = 0; attempt < 2; attempt++) {
      expect(await take()).toBe(false);
      expect(outcome()).toBe('INVALID_PARAMETER');
    }
    expect(await payments.outcome(held())).toBe('unknown');
    records['J812'] = record('FAILED');
    expect(await take()).toBe(true);
    expect(asked()).toEqual(['J812', 'J812x1']);
  });

  it('has each attempt on the phone before the terminal hears of it', async () => {
    hold();
    let stored: string | null = null;
    terminal.makePayment.mockImplementationOnce((payment) => {
      stored = localStorage.getItem('ACTIVE_JOB');
      return accept(payment);
    });
    await take();
    expect(JSON.parse(stored ?? '')).toMatchObject({ chipAndPinDetails: { chipPinAuthAttempts: 1 } });
  });

  it('is joined by the next dialog, and goes on without any', async () => {
    hold();
    let pay: () => void = () => undefined;
    terminal.makePayment.mockImplementationOnce(
      (payment) => new Promise((resolve) => (pay = () => resolve(accept(payment)))),
    );
    const first = take();
    await wait();
    const second = take();
    isOpen = false;
    store.updateActiveJob(held(), { paymentMethod: PaymentMethod.CARD });
    const end = payments.outcome(held());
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
    terminal.prepareTerminal.mockImplementationOnce(async () => void change());
    expect(await take()).toBe(false);
    expect(asked()).toEqual([]);
  });

  describe('on which the terminal hangs', () => {
    let answer: (result: { success: boolean }) => void;

    beforeEach(async () => {
      hold();
      terminal.makePayment.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
      const end = take();
      await wait(3 * minute);
      expect(await end).toBe(false);
      expect(outcome()).toBe('TRANSACTION_TIMEOUT');
    });

    it('ends, and is over before the next begins', async () => {
      const next = take();
      await wait(minute);
      expect(await next).toBe(true);
      expect(terminal.logout.mock.invocationCallOrder[0]).toBeLessThan(
        terminal.getTransactionHistory.mock.invocationCallOrder[0],
      );
      expect(asked()).toEqual(['J812', 'J812x1']);
    });

    it('lets no other begin that it could still join', async () => {
      terminal.logout.mockReturnValueOnce(new Promise(() => undefined));
      const next = take();
      await wait(minute);
      expect(await next).toBe(false);
      expect(asked()).toEqual(['J812']);
    });

    it.each([
      ['has taken cash', () => store.clearActiveJob()],
      ['is about to', () => (isOpen = false)],
    ])('is not lost when it goes through after all, and the driver %s', async (_, change) => {
      change();
      records['J812'] = record('SUCCESSFUL');
      answer({ success: true });
      await wait();
      expect(told).toMatchObject([{ message: { params: { job: 812, amount: '€12.50' } } }]);
    });

    it('is no news when the driver knows of it', async () => {
      records['J812'] = record('SUCCESSFUL');
      const next = take();
      await wait(minute);
      expect(await next).toBe(true);
      store.clearActiveJob();
      answer({ success: true });
      await wait();
      expect(told).toEqual([]);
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
    terminal.makePayment.mockResolvedValueOnce({ success: true });
    records['J813'] = SumupErrorCode.NETWORK_ERROR;
    expect(await take()).toBe(false);
    const [first, second] = held().movements ?? [];
    store.updateActiveJob(held(), {
      currentDestinationIndex: 1,
      movements: [{ ...first, completedAt: 1 }, second],
    });
    expect(createJobCompleteMessage(held(), []).cpAuthAttempts).toBeUndefined();

    expect(await take()).toBe(false);
    records['J813'] = found;
    expect(await take()).toBe(true);
    expect(told).toMatchObject([{ message: { key: `jobPayment.cardCharge.${text}`, params: { job: 813 } } }]);
    expect(asked()).toEqual(['J813', 'J814']);
    expect(createJobCompleteMessage(held(), [])).toMatchObject({ cpAuthOk: true, cpAuthAttempts: 1 });
  });

  it('stays paid, whatever an attempt before it has come to', async () => {
    hold();
    let end: (failure: number) => void = () => undefined;
    terminal.makePayment.mockReturnValueOnce(new Promise((_, reject) => (end = reject)));
    const first = take();
    await wait(3 * minute);
    expect(await first).toBe(false);
    const second = take();
    await wait(minute);
    expect(await second).toBe(true);
    records['J812'] = record('CANCELLED');
    end(SumupErrorCode.TRANSACTION_CANCELLED);
    await wait();
    expect(createJobCompleteMessage(held(), [])).toMatchObject({ cpAuthOk: true, cpAuthAmount: '1250' });

    // The terminal can't find it for a moment, then the fleet gives the money back.
    records['J812x1'] = SumupErrorCode.GATEWAY_ERROR;
    expect(await payments.outcome(held())).toBe('paid');
    records['J812x1'] = record('REFUNDED');
    expect(await payments.outcome(held())).toBe('unpaid');
    expect(createJobCompleteMessage(held(), [])).toMatchObject({ cpAuthOk: false, cpAuthAmount: '0' });
  });

  it.each([
    ['paid', 'late', accept],
    ['unclear', 'lateUnknown', async () => Promise.reject(SumupErrorCode.RAW_ERROR)],
  ])('is told to the driver when the job is cancelled before it was reported: %s', async (_, text, pay) => {
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    TestBed.inject(ForgottenPaymentService).onReady();
    terminal.makePayment.mockImplementationOnce(pay);
    records['J812'] = SumupErrorCode.NETWORK_ERROR;
    hold();
    await take();
    expect(told).toEqual([]);
    store.clearActiveJob();
    await vi.waitFor(() =>
      expect(told).toMatchObject([{ message: { key: `jobPayment.cardCharge.${text}` } }]),
    );
  });

  it('leaves no dialog waiting that has taken the place of another', async () => {
    hold({ chipAndPinDetails: details });
    terminal.getTransactionHistory.mockImplementationOnce(() => new Promise(() => undefined));
    void payments.outcome(held());
    let isFirstOpen = true;
    void payments.take(held(), 12.5, () => isFirstOpen);
    await wait();
    isFirstOpen = false;
    const next = take();
    await wait(minute);
    expect([await next, outcome()]).toEqual([true, CONFIRMED]);
  });

  it.each([
    ['has lost its login', async () => false, 2],
    ['is logged in', async () => true, 1],
    ["doesn't say whether it is logged in", () => Promise.reject(new Error()), 1],
  ])('that fails is tried again by itself once if the terminal %s', async (_, isLoggedIn, attempts) => {
    hold();
    terminal.makePayment.mockImplementation(decline);
    terminal.isLoggedIn.mockImplementation(isLoggedIn);
    expect(await take()).toBe(false);
    expect(asked()).toHaveLength(attempts);
    expect(payments.payment()?.stage).toBe(FAILED);
  });

  it('counts only with its record', async () => {
    hold();
    terminal.makePayment.mockImplementationOnce(async (payment) => {
      await decline(payment);
      return { success: true };
    });
    expect(await take()).toBe(false);
    expect(outcome()).toBe('TRANSACTION_FAILED');
    terminal.makePayment.mockImplementationOnce(async (payment) => {
      await accept(payment);
      throw SumupErrorCode.RAW_ERROR;
    });
    expect(await take()).toBe(true);
    expect(payments.payment()?.stage).toBe(CONFIRMED);
  });
});
