import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ECommerceResult } from '../backoffice/e-commerce.service';
import { HandledError, UnhandledError } from '../backoffice/errors';
import { CardDetails } from '../backoffice/model/card-details';
import { ECommerceCharge } from '../backoffice/model/e-commerce-charge';
import type { Fleet } from '../backoffice/model/fleet';
import { ActiveJob } from '../jobs/model/active-job';
import { firstValue } from '../ui/streams';
import { BalancePaymentService } from './balance-payment.service';
import { CC3DSecureModalController } from './cc3dsecure-modal.controller';
import { ChargeRequestResult, FinancialService } from './financial.service';

const replied = (reply: object): ChargeRequestResult => ({
  resolveChargeResponse: ECommerceCharge.from(reply),
  errorText: '',
});
const failed = (failure: HandledError | UnhandledError): ChargeRequestResult => ({
  resolveChargeResponse: null,
  errorText: 'Refused',
  failure,
});
const refused = (code: ECommerceResult) => failed(new HandledError(code, of('Refused')));
const unknown = refused(ECommerceResult.cUnknownCharge);
const lost = failed(new UnhandledError({ status: 0 }, of('Offline')));
const pending = replied({ status: 'Pending' });
const askingBank = replied({ uuid: 'a', payUrl: 'https://bank.example/' });

describe('a payment of the balance', () => {
  let bankDialogGone: Subject<void>;
  const createCharge = vi.fn<() => Promise<ChargeRequestResult>>();
  const resolveCharge = vi.fn<() => Promise<ChargeRequestResult>>();
  const show = vi.fn((_alert: { message: unknown }) => Promise.resolve());
  const showLoading = vi.fn((_text?: string) => () => undefined);
  const present = vi.fn(() => new Promise<void>((resolve) => bankDialogGone.subscribe(resolve)));
  const onOutcome = vi.fn();
  let service: BalancePaymentService;

  beforeEach(() => {
    vi.resetAllMocks();
    vi.useFakeTimers();
    bankDialogGone = new Subject();
    show.mockResolvedValue();
    present.mockImplementation(() => new Promise((resolve) => bankDialogGone.subscribe(resolve)));
    TestBed.configureTestingModule({
      providers: [
        {
          provide: FinancialService,
          useValue: { createCharge, resolveCharge, cc3dsecurePopupDismissed: bankDialogGone },
        },
        {
          provide: CC3DSecureModalController,
          useValue: { present, dismiss: () => bankDialogGone.next() },
        },
        { provide: AlertPresenterService, useValue: { show, showLoading } },
      ],
    });
    service = TestBed.inject(BalancePaymentService);
    logIn(1);
  });

  /** Opens the page, as each driver has to. */
  const logIn = (driver: number) => {
    TestBed.inject(DeviceStoreService).setUser({ id: driver });
    TestBed.inject(AppStateService).setSession({ fleet: { fleetID: 2 } as Fleet });
    service.onPageEntered(onOutcome);
  };
  const logOut = () => {
    service.onPageLeft();
    TestBed.inject(AppStateService).clearSession();
  };

  const pay = () => void service.pay(new CardDetails(), 1999);
  const remembered = () => TestBed.inject(DeviceStoreService).unsettledCharges.value;

  it.each([
    ['the bank agrees', askingBank, [pending, replied({ status: 'Authorised' })], 'paid'],
    ['the bank declines', askingBank, [replied({ status: 'Declined', errorMsg: 'No' })], { text: 'No' }],
    ['nobody has to be asked', replied({ status: 'Confirming' }), [], 'paid'],
    ['the card has expired', refused(ECommerceResult.cCardExpired), [], { text: 'Refused' }],
    ['a question is lost', askingBank, [lost, replied({ status: 'Authorised' })], 'paid'],
    ['only the reply was lost', lost, [lost, replied({ status: 'Authorised' })], 'paid'],
    ['the charge comes after the question', lost, [unknown, replied({ status: 'Authorised' })], 'paid'],
    ["the bank's address is a script", replied({ payUrl: 'javascript:alert(1)' }), [], 'error.generic'],
  ])('ends when %s', async (_, charge, answers, end) => {
    createCharge.mockResolvedValue(charge);
    answers.forEach((answer) => resolveCharge.mockResolvedValueOnce(answer));
    pay();
    expect(remembered()).toEqual({ 1: { 2: { uuid: expect.any(String) as string } } });
    await vi.advanceTimersByTimeAsync(0);
    bankDialogGone.next();
    await vi.advanceTimersByTimeAsync(5000);
    expect(resolveCharge).toHaveBeenCalledTimes(answers.length);
    expect(show.mock.calls.map(([{ message }]) => message)).toEqual(end === 'paid' ? [] : [end]);
    expect(onOutcome).toHaveBeenCalledOnce();
    expect(service.isPaying()).toBe(false);
    expect(remembered()).toEqual({});
  });

  it('asks for 15 seconds, and takes the answer to the last question', async () => {
    createCharge.mockResolvedValue(askingBank);
    const answerAfter = (answer: ChargeRequestResult) => () =>
      new Promise<ChargeRequestResult>((resolve) => setTimeout(resolve, 4000, answer));
    resolveCharge.mockImplementation(answerAfter(pending));
    pay();
    await vi.advanceTimersByTimeAsync(0);
    bankDialogGone.next();
    await vi.advanceTimersByTimeAsync(15_999);
    expect(resolveCharge).toHaveBeenCalledTimes(4);
    resolveCharge.mockImplementation(answerAfter(replied({ status: 'Authorised' })));
    await vi.advanceTimersByTimeAsync(5000);
    expect(resolveCharge).toHaveBeenCalledTimes(5);
    expect(onOutcome).toHaveBeenCalledWith(expect.objectContaining({ kind: 'paid' }));
  });

  it('counts as never arrived once the service has not known it for 15 seconds', async () => {
    createCharge.mockResolvedValue(lost);
    resolveCharge.mockResolvedValue(unknown);
    pay();
    await vi.advanceTimersByTimeAsync(14_000);
    expect(show).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(2000);
    expect(show).toHaveBeenCalledWith(expect.objectContaining({ message: { text: 'Refused' } }));
    expect(remembered()).toEqual({});
  });

  it.each([
    ['an answer', pending, 'financialPayment.chargeResolveError'],
    ['a say in it', refused(ECommerceResult.cDatabaseError), { text: 'Refused' }],
  ])('is asked about before the next when it has ended without %s', async (_, answer, message) => {
    createCharge.mockResolvedValue(lost);
    resolveCharge.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 1000, answer)));
    pay();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(show).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message }));
    void service.resume();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(show).toHaveBeenCalledOnce();
    expect(onOutcome).toHaveBeenLastCalledWith({ kind: 'stillUnclear' });
    resolveCharge.mockResolvedValue(replied({ status: 'Authorised' }));
    await service.resume();
    expect(onOutcome).toHaveBeenLastCalledWith(expect.objectContaining({ kind: 'paid' }));
    expect(remembered()).toEqual({});
  });

  it('waits for its own driver, and keeps no other from paying', async () => {
    const answer = new Subject<ChargeRequestResult>();
    createCharge.mockReturnValueOnce(firstValue(answer));
    pay();
    logOut();
    logIn(5);
    expect(service.isPaying()).toBe(false);
    createCharge.mockResolvedValue(replied({ status: 'Confirming', authCode: 'own' }));
    pay();
    await vi.advanceTimersByTimeAsync(0);
    answer.next(lost);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(resolveCharge).not.toHaveBeenCalled();
    expect(show).not.toHaveBeenCalled();
    expect(onOutcome.mock.calls).toEqual([
      [{ kind: 'paid', charge: expect.objectContaining({ authCode: 'own' }) as object }],
    ]);

    logOut();
    logIn(1);
    resolveCharge.mockResolvedValue(replied({ status: 'Authorised', authCode: 'first' }));
    await service.resume();
    expect(onOutcome).toHaveBeenCalledTimes(2);
    expect(remembered()).toEqual({});
  });

  it.each([
    ['nobody has to be asked', replied({ status: 'Authorised' })],
    ['the bank wants to ask', askingBank],
  ])('is told on the next visit to the page when the driver has left it, and %s', async (_, charge) => {
    createCharge.mockResolvedValue(charge);
    resolveCharge.mockResolvedValue(replied({ status: 'Authorised' }));
    pay();
    service.onPageLeft();
    await vi.advanceTimersByTimeAsync(0);
    expect(onOutcome).not.toHaveBeenCalled();
    expect(present).not.toHaveBeenCalled();
    service.onPageEntered(onOutcome);
    await service.resume();
    expect(onOutcome).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ kind: 'paid' }));
  });

  it('is told at once to a driver whose shift could not go on with the job', async () => {
    createCharge.mockResolvedValue(replied({ status: 'Authorised' }));
    TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({ id: 7 }));
    pay();
    await vi.advanceTimersByTimeAsync(0);
    expect(onOutcome).toHaveBeenCalledOnce();
  });

  it.each([
    ['page that an offer has covered, once that is rejected', false],
    ['next visit, once it is accepted', true],
  ])('is told on the %s', async (_, isAccepted) => {
    const appState = TestBed.inject(AppStateService);
    createCharge.mockResolvedValue(replied({ status: 'Authorised' }));
    appState.setIsOnJobOffer(7);
    pay();
    await vi.advanceTimersByTimeAsync(0);
    expect(onOutcome).not.toHaveBeenCalled();
    if (isAccepted) {
      // This page goes a moment after the offer.
      TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({ id: 7 }));
    }
    appState.setIsOnJobOffer(0);
    await vi.advanceTimersByTimeAsync(0);
    expect(onOutcome).toHaveBeenCalledTimes(isAccepted ? 0 : 1);
    expect(Object.keys(remembered() ?? {})).toHaveLength(isAccepted ? 1 : 0);
  });

  it('says that it takes long, and does not wait for an answer for ever', async () => {
    createCharge.mockResolvedValue(askingBank);
    resolveCharge.mockReturnValue(new Promise(() => undefined));
    pay();
    await vi.advanceTimersByTimeAsync(0);
    bankDialogGone.next();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(showLoading).toHaveBeenLastCalledWith('financialPayment.takesLong');
    await vi.advanceTimersByTimeAsync(21_000);
    expect(onOutcome).toHaveBeenCalledWith(expect.objectContaining({ kind: 'unclear' }));
  });

  it('is the only one until its end, and covers no other page', async () => {
    createCharge.mockResolvedValue(askingBank);
    resolveCharge.mockResolvedValue(replied({ status: 'Declined' }));
    pay();
    pay();
    await vi.advanceTimersByTimeAsync(0);
    expect(present).toHaveBeenCalledOnce();
    showLoading.mockClear();
    service.onPageLeft();
    pay();
    await vi.advanceTimersByTimeAsync(0);
    expect(createCharge).toHaveBeenCalledOnce();
    expect(show).toHaveBeenCalledWith(expect.objectContaining({ message: 'financialPayment.cardDeclined' }));
    expect(showLoading).not.toHaveBeenCalled();
    expect(onOutcome).not.toHaveBeenCalled();
  });

  it('is asked for once more after the app was closed over it', async () => {
    TestBed.inject(DeviceStoreService).setUnsettledCharges({ 1: { 2: { uuid: 'a' }, 3: { uuid: 'b' } } });
    resolveCharge.mockResolvedValue(replied({ status: 'Authorised' }));
    await service.resume();
    expect(resolveCharge).toHaveBeenCalledExactlyOnceWith('a', 'OK');
    expect(onOutcome).toHaveBeenCalledWith(expect.objectContaining({ kind: 'paid' }));
    expect(remembered()).toEqual({ 1: { 3: { uuid: 'b' } } });
  });
});
