import { inject, Injectable, signal } from '@angular/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import { ActiveJob, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { Analytics } from '../platform/analytics';
import { SumupTerminal } from '../platform/sumup-terminal';
import { answerOf } from './answer-of';
import {
  answered,
  attemptsBefore,
  authorised,
  begun,
  CardAttempt,
  failed,
  foreignTxId,
  isNetworkFailure,
  isPaid,
  isPaidByOther,
  isToBePaid,
  journeyOf,
  nextAttempt,
  succeeded,
  titleOf,
  TransactionDetails,
} from './model/card-attempt';
import { CardPayment, ChipPinAuthStage } from './model/card-payment';
import { nameOf, SumupErrorCode, toTerminalError } from './model/terminal-error';
import { TerminalLoginService } from './terminal-login.service';
import { Finding, TerminalRecordService } from './terminal-record.service';

/** The passenger looks for the card and for the code to it. In milliseconds, as the next. */
const paymentLimit = 180_000;
/** A driver who is about to take other money waits no longer to hear about the card. */
const outcomeLimit = 30_000;
/** A payment ends at once without its login, if it still can. */
const endLimit = 5_000;

interface CardOrder {
  readonly amount: number;
  /** Whether the dialog is still there. */
  readonly isWanted: () => boolean;
}

/** Whether the terminal has the passenger's money; "unknown" when there is no way to find out. */
export type CardOutcome = 'paid' | 'unpaid' | 'unknown';

interface Charge extends Finding {
  readonly isAuthorised?: boolean;
  /** The money may be taken or not. */
  readonly isOpen?: boolean;
}

/**
 * Takes one card payment at a time. It outlives the dialog: an update of the job may close that while the passenger has
 * the terminal in hand. So that nobody pays twice, an attempt is on the phone before the terminal hears of it, and no
 * card is charged before the terminal has said what became of each attempt so far.
 */
@Injectable({ providedIn: 'root' })
export class CardPaymentService {
  private readonly logger = inject(LoggingService).getLogger('CardPaymentService');
  private readonly terminal = inject(SumupTerminal);
  private readonly login = inject(TerminalLoginService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly records = inject(TerminalRecordService);
  private readonly analytics = inject(Analytics);

  private readonly shown = signal<CardPayment | undefined>(undefined);
  /** The last payment, as far as it has come. */
  readonly payment = this.shown.asReadonly();

  /** What the terminal is used for now, and whether the journey proves to be paid. Only a payment can be joined. */
  private work?: { readonly joinedFor?: number; readonly result: Promise<boolean> };
  /** The payment that the terminal was asked for, until it answers. */
  private unanswered?: Promise<unknown>;
  /** What the dialog that was opened last is for. */
  private order: CardOrder = { amount: 0, isWanted: () => false };
  /** The driver waits to hear whether the passenger has paid. */
  private isOutcomeDue = false;

  /**
   * Has the passenger pay for the job's present journey, and gives whether that is done. Joins the payment for it that is
   * under way, and waits for any other. The terminal isn't asked for money that nobody wants any more by then.
   */
  take(job: ActiveJob, amount: number, isWanted: () => boolean): Promise<boolean> {
    const journey = journeyOf(job);
    this.order = { amount, isWanted };
    if (this.work && this.work.joinedFor !== journey) {
      this.show(journey, ChipPinAuthStage.CHECKING_PREVIOUS);
    }
    // Whoever waits here may do so with a dialog that is closed by then, and for the one that has taken its place.
    return this.once(async () => this.order.isWanted() && this.pay(journey), journey);
  }

  /** Asks what became of the card payments for the job's present journey, before it ends in another way. */
  async outcome(job: ActiveJob): Promise<CardOutcome> {
    const check = this.once(async () => !!(await this.findPaid(journeyOf(job))));
    this.isOutcomeDue = true;
    try {
      return (await answerOf(check, outcomeLimit)) ? 'paid' : 'unpaid';
    } catch (failure) {
      this.logger.warn('outcome', nameOf(failure));
      return isPaid(this.deviceStore.activeJob.value?.chipAndPinDetails) ? 'paid' : 'unknown';
    } finally {
      this.isOutcomeDue = false;
    }
  }

  /** The job is gone, and how its passenger has paid was told to nobody. A payment that is under way tells of itself. */
  tellOfForgotten(job: ActiveJob): void {
    const journey = journeyOf(job);
    const { stage = ChipPinAuthStage.FAILED } = this.shown() ?? {};
    if (isPaid(job.chipAndPinDetails)) {
      const amount = Number(job.chipAndPinDetails?.chipPinAuthAmount) / 100;
      this.records.tell('jobPayment.cardCharge.late', journey, amount);
    } else if (![ChipPinAuthStage.AUTHORISING, ChipPinAuthStage.AUTHORISED].includes(stage)) {
      this.tellUnlessDue(journey);
    }
  }

  private async once(run: () => Promise<boolean>, joinedFor?: number): Promise<boolean> {
    while (this.work && (joinedFor === undefined || this.work.joinedFor !== joinedFor)) {
      await this.work.result.catch(() => false);
    }
    if (!this.work) {
      const result = run().finally(() => {
        this.work = undefined;
        this.login.forgetToken();
      });
      this.work = { joinedFor, result };
    }
    return this.work.result;
  }

  /** Never fails: what went wrong is there to see. */
  private async pay(journey: number, isFirstRun = true): Promise<boolean> {
    this.show(journey, ChipPinAuthStage.INITIALISING);
    try {
      const earlier = await this.findPaid(journey);
      if (earlier) {
        this.logger.info('pay', 'Paid by an earlier attempt');
        return this.confirm(journey, earlier);
      }
    } catch (failure) {
      return this.fail(journey, failure);
    }

    const charge = await this.charge(journey).catch((failure: unknown): Charge => ({ failure }));
    const { transaction, failure, isAuthorised, isOpen } = charge;
    if (transaction?.transactionStatus === 'SUCCESSFUL') {
      this.records.change((job) => succeeded(job, journey));
      this.analytics.trackEvent('CHIP_PIN_AUTH_SUCCESSES', { type: 'SUCCESS' });
      return this.confirm(journey, transaction);
    }
    const { code } = toTerminalError(failure);
    const mayRetry = isFirstRun && !isAuthorised && !isOpen && code === SumupErrorCode.TRANSACTION_FAILED;
    if (mayRetry && (await this.login.hasExpired())) {
      this.logger.warn('pay', 'The terminal has lost its login: once more with a new one');
      this.login.forgetToken();
      return this.pay(journey, false);
    }
    this.records.change((job) => failed(job, journey, code));
    this.analytics.trackEvent(
      isNetworkFailure(code) ? 'CHIP_PIN_AUTH_NETWORK_FAILURES' : 'CHIP_PIN_AUTH_MISC_FAILURES',
      { type: nameOf(failure) },
    );
    if (isOpen) {
      this.tellUnlessDue(journey);
    }
    return this.fail(journey, failure);
  }

  /** The payment that one of the attempts so far has come to. Fails when the terminal doesn't account for each of them. */
  private async findPaid(journey: number): Promise<TransactionDetails | undefined> {
    const before = this.deviceStore.activeJob.value;
    if (!this.unanswered && !(before && attemptsBefore(before, journey).length)) {
      return undefined;
    }
    this.show(journey, ChipPinAuthStage.CHECKING_PREVIOUS);
    await this.endUnanswered();
    const job = this.deviceStore.activeJob.value;
    for (const attempt of job ? attemptsBefore(job, journey) : []) {
      const { transaction } = await this.read(attempt);
      if (attempt.journey === journey && transaction?.transactionStatus === 'SUCCESSFUL') {
        return transaction;
      }
    }
    return undefined;
  }

  /** What the terminal hangs on could still go through later, but not without its login. */
  private async endUnanswered(): Promise<void> {
    if (this.unanswered) {
      await this.login.logOut();
      await answerOf(this.unanswered, endLimit).catch(() => undefined);
    }
  }

  /** Asks for the money, and then what has become of it: only the terminal's record counts. */
  private async charge(journey: number): Promise<Charge> {
    this.show(journey, ChipPinAuthStage.INITIALISING);
    await this.login.setUp();
    this.show(journey, ChipPinAuthStage.AUTHORISING);
    const attempt = await this.begin(journey);
    const { isAuthorised, failure } = await this.ask(attempt);
    if (this.unanswered) {
      return { isOpen: true, failure };
    }
    if (isAuthorised) {
      this.show(journey, ChipPinAuthStage.AUTHORISED);
    }
    try {
      const finding = await this.read({ ...attempt, isAuthorised });
      return { isAuthorised, ...finding, failure: failure ?? finding.failure };
    } catch (readFailure) {
      return { isOpen: true, isAuthorised, failure: failure ?? readFailure };
    }
  }

  /** Has the attempt on the phone before there is anything to forget. */
  private async begin(journey: number): Promise<CardAttempt> {
    const job = this.payableJob(journey);
    const attempt = nextAttempt(job, journey);
    this.deviceStore.updateActiveJob(job, begun(job, attempt));
    try {
      await this.deviceStore.activeJobStored();
      this.payableJob(journey);
    } catch (failure) {
      this.records.change((held) => answered(held, attempt));
      throw failure;
    }
    this.analytics.trackEvent('CHIP_PIN_AUTH_ATTEMPTS', { type: 'auth attempt' });
    return attempt;
  }

  /** The job may have been cancelled, changed or paid for while the terminal got ready. */
  private payableJob(journey: number): ActiveJob {
    const job = this.deviceStore.activeJob.value;
    if (
      !this.order.isWanted() ||
      job?.jobProgression !== JobProgression.PAY ||
      job.paymentMethod !== PaymentMethod.CASH ||
      journeyOf(job) !== journey
    ) {
      throw SumupErrorCode.TRANSACTION_CANCELLED;
    }
    return job;
  }

  private async ask(attempt: CardAttempt): Promise<Charge> {
    const { amount } = this.order;
    this.logger.info('ask', amount, foreignTxId(attempt));
    const call = this.terminal
      .makePayment({
        amount,
        currency: this.records.currency,
        title: titleOf(attempt),
        foreignTxId: foreignTxId(attempt),
      })
      .then(({ success }) => {
        if (success) {
          this.records.change((job) => authorised(job, attempt));
        }
        return success;
      })
      .finally(() => {
        if (this.unanswered === call) {
          this.unanswered = undefined;
        }
      });
    this.unanswered = call;
    try {
      return { isAuthorised: await answerOf(call, paymentLimit) };
    } catch (failure) {
      if (this.unanswered === call) {
        call.then(
          (success) => void this.followUp({ ...attempt, isAuthorised: success }),
          () => void this.followUp(attempt),
        );
      }
      return { failure };
    }
  }

  /** The terminal has answered after all. By now the passenger may have paid again, or in another way. */
  private async followUp(attempt: CardAttempt): Promise<void> {
    try {
      await this.once(async () => !!(await this.read(attempt)).transaction);
    } catch (failure) {
      this.logger.error('followUp', foreignTxId(attempt), nameOf(failure));
      if (attempt.isAuthorised) {
        this.tellUnlessDue(attempt.journey);
      }
    }
  }

  /** What the terminal has on record. Money that nobody waits for is not to get lost: the driver hears of it. */
  private async read(attempt: CardAttempt): Promise<Finding> {
    const accessToken = await this.login.accessToken();
    const job = this.deviceStore.activeJob.value;
    const isSecond = !!job && isPaidByOther(job, attempt);
    const finding = await this.records.readBack(attempt, accessToken);
    const isExpected =
      !isSecond &&
      (this.isOutcomeDue || this.order.isWanted()) &&
      isToBePaid(this.deviceStore.activeJob.value, attempt.journey);
    if (finding.isNews && !isExpected) {
      this.records.tell('jobPayment.cardCharge.late', attempt.journey, finding.transaction?.amount);
    }
    return finding;
  }

  /** Nobody will ask any more what became of the payment. */
  private tellUnlessDue(journey: number): void {
    if (!isToBePaid(this.deviceStore.activeJob.value, journey)) {
      this.records.tell('jobPayment.cardCharge.lateUnknown', journey);
    }
  }

  private confirm(journey: number, { amount, authCode }: TransactionDetails): true {
    this.show(journey, ChipPinAuthStage.CONFIRMED, {
      result: { amount: this.records.money(amount), authCode },
    });
    return true;
  }

  private fail(journey: number, failure: unknown): false {
    this.logger.warn('fail', nameOf(failure));
    this.show(journey, ChipPinAuthStage.FAILED, { failure: toTerminalError(failure) });
    return false;
  }

  private show(journey: number, stage: ChipPinAuthStage, more?: Partial<CardPayment>): void {
    this.shown.set({ journey, stage, ...more });
  }
}
