import { computed, inject, Injectable, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { map, startWith, switchMap, timer } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { SumupTerminal } from '../platform/sumup-terminal';
import { answerOf } from './answer-of';
import { CardAttemptsService } from './card-attempts.service';
import { CardNewsService } from './card-news.service';
import { FleetMoneyService } from './fleet-money.service';
import { CardAttempt, foreignTxId, isPayable, journeyOf, paidByCard, titleOf } from './model/card-attempt';
import { CardOutcome, CardRecord, ChipPinAuthStage, failureOf } from './model/card-payment';
import { nameOf, SumupErrorCode, toTerminalError } from './model/terminal-error';
import { TerminalLoginService } from './terminal-login.service';

/** After so long in one stage, the driver need not wait any more. In milliseconds, as the next. */
const patience = 60_000;
/** A driver who is about to take other money waits no longer to hear about the card. */
const outcomeLimit = 30_000;
/** A payment ends at once without its login, if it still can. */
const endLimit = 5_000;

/** What a dialog is open for. */
interface CardOrder {
  readonly journey: number;
  /** What the journey costs by then. */
  readonly amount: () => Promise<number>;
  /** Whether it is still there. */
  readonly isWanted: () => boolean;
}

interface BegunPayment {
  readonly attempt: CardAttempt;
  readonly amount: number;
}

/**
 * Takes card payments, each for as long as the terminal takes. One outlives its dialog: an update of the job may close
 * that while the passenger has the terminal in hand. So that nobody pays twice, no card is charged before the terminal
 * has said what became of each attempt so far.
 */
@Injectable({ providedIn: 'root' })
export class CardPaymentService {
  private readonly logger = inject(LoggingService).getLogger('CardPaymentService');
  private readonly terminal = inject(SumupTerminal);
  private readonly login = inject(TerminalLoginService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly attempts = inject(CardAttemptsService);
  private readonly news = inject(CardNewsService);
  private readonly money = inject(FleetMoneyService);

  private readonly progress = signal({ stage: ChipPinAuthStage.INITIALISING });
  /** What the driver waits for. */
  readonly stage = computed(() =>
    this.login.isFetchingToken() ? ChipPinAuthStage.GETTING_CREDENTIALS : this.progress().stage,
  );
  /** Whether that takes so long that the driver may want other money. */
  readonly isSlow = toSignal(
    toObservable(this.progress).pipe(
      switchMap(() =>
        timer(patience).pipe(
          map(() => true),
          startWith(false),
        ),
      ),
    ),
    { initialValue: false },
  );

  /** The payment that the terminal was asked for last, until its outcome is known. */
  private charge?: { readonly journey: number; readonly outcome: Promise<CardOutcome> };
  /** What the terminal does now. To wait for a card is not part of it, as that may never end. */
  private turn: Promise<unknown> = Promise.resolve();

  /** Has the passenger pay for the job's present journey, unless that is done. Asks for no money that isn't wanted by then. */
  async take(job: ActiveJob, amount: () => Promise<number>, isWanted: () => boolean): Promise<CardOutcome> {
    const order = { journey: journeyOf(job), amount, isWanted };
    this.news.expect(isWanted);
    if (this.charge?.journey === order.journey) {
      // The passenger may still have the terminal in hand.
      await this.charge.outcome;
    } else if (this.charge) {
      this.show(order, ChipPinAuthStage.CHECKING_PREVIOUS);
      await this.end();
    }
    const outcome = await this.pay(order);
    this.login.forgetToken();
    return outcome;
  }

  /** Asks what became of the card payments for the job's present journey, before it ends in another way. */
  async outcome(job: ActiveJob): Promise<CardRecord> {
    let isDue = true;
    this.news.expect(() => isDue);
    const outcome = await answerOf(this.check(journeyOf(job)), outcomeLimit).catch(
      (failure: unknown): CardRecord => ({ kind: 'unclear', failure }),
    );
    isDue = false;
    const known = paidByCard(this.deviceStore.activeJob.value?.chipAndPinDetails);
    return outcome.kind === 'unclear' ? (known ?? outcome) : outcome;
  }

  /**
   * Has the terminal wait for no card any more, and gives whether it is sure to. What it hangs on could still go through
   * later, but not without its login.
   */
  async end(): Promise<boolean> {
    const { charge } = this;
    if (!charge) {
      return true;
    }
    try {
      await this.inTurn(() => answerOf(this.login.logOut(), endLimit));
      this.login.forgetToken();
      await answerOf(charge.outcome, endLimit).catch(() => undefined);
      return true;
    } catch (failure) {
      this.logger.warn('end', nameOf(failure));
      return false;
    }
  }

  /** The job is gone, and how its passenger has paid was told to nobody. A payment that is under way tells of itself. */
  tellOfForgotten(job: ActiveJob): void {
    const journey = journeyOf(job);
    const paid = paidByCard(job.chipAndPinDetails);
    if (paid) {
      this.news.tellOfPaid(journey, paid.amount);
    } else if (this.charge?.journey !== journey) {
      this.news.tellOfUnclear(journey);
    }
  }

  private async check(journey: number): Promise<CardRecord> {
    const isOver = await this.end();
    const outcome = await this.inTurn(() => this.attempts.settleAll(journey));
    this.login.forgetToken();
    return isOver || outcome.kind !== 'unpaid'
      ? outcome
      : { kind: 'unclear', failure: SumupErrorCode.TRANSACTION_TIMEOUT };
  }

  /** Charges the card, unless an earlier attempt has, or may have. */
  private async pay(order: CardOrder, isRetry = false): Promise<CardOutcome> {
    const { journey } = order;
    const isFirst = this.attempts.before(journey).length === 0;
    this.show(order, isFirst ? ChipPinAuthStage.INITIALISING : ChipPinAuthStage.CHECKING_PREVIOUS);
    const earlier = await this.inTurn(() => this.attempts.settleAll(journey));
    if (earlier.kind !== 'unpaid' || !order.isWanted()) {
      return earlier;
    }
    const outcome = await this.ask(order);
    if (outcome.kind === 'logged-out' && !isRetry && order.isWanted()) {
      this.logger.warn('pay', 'The terminal has lost its login: once more with a new one');
      this.login.forgetToken();
      return this.pay(order, true);
    }
    this.logger.info('pay', outcome.kind);
    this.attempts.count(journey, outcome);
    if (outcome.kind === 'unclear') {
      this.news.tellOfUnclear(journey);
    }
    return outcome;
  }

  private async ask(order: CardOrder): Promise<CardOutcome> {
    let begun: BegunPayment;
    try {
      begun = await this.inTurn(() => this.begin(order));
    } catch (failure) {
      return this.unpaid(failure);
    }
    const charge = { journey: order.journey, outcome: this.follow(order, begun) };
    this.charge = charge;
    const outcome = await charge.outcome;
    if (this.charge === charge) {
      this.charge = undefined;
    }
    return outcome;
  }

  /** The job may be cancelled, changed or paid for while the terminal gets ready. */
  private async begin(order: CardOrder): Promise<BegunPayment> {
    this.show(order, ChipPinAuthStage.INITIALISING);
    await this.login.setUp();
    let amount = 0;
    const attempt = await this.attempts.begin(order.journey, async () => {
      amount = await order.amount();
      const job = this.deviceStore.activeJob.value;
      if (!order.isWanted() || !isPayable(job, order.journey)) {
        throw SumupErrorCode.TRANSACTION_CANCELLED;
      }
      return job;
    });
    return { attempt, amount };
  }

  /** Has the terminal take the money, and asks what has become of that: only its record counts. */
  private async follow(order: CardOrder, { attempt, amount }: BegunPayment): Promise<CardOutcome> {
    const payment = {
      amount,
      currency: this.money.currency,
      title: titleOf(attempt),
      foreignTxId: foreignTxId(attempt),
    };
    this.show(order, ChipPinAuthStage.AUTHORISING);
    this.logger.info('follow', payment.amount, payment.foreignTxId);
    let isAuthorised = false;
    let failure: unknown;
    try {
      isAuthorised = (await this.terminal.makePayment(payment)).success;
    } catch (reason) {
      failure = reason;
    }
    if (isAuthorised) {
      this.attempts.authorise(attempt);
      this.show(order, ChipPinAuthStage.AUTHORISED);
    }
    const outcome = await this.inTurn(() => this.attempts.settle({ ...attempt, isAuthorised }));
    if (outcome.kind === 'paid') {
      return outcome;
    }
    failure ??= failureOf(outcome);
    return outcome.kind === 'unpaid' && !isAuthorised ? this.unpaid(failure) : { ...outcome, failure };
  }

  /** A terminal that has lost its login fails without a word of that. */
  private async unpaid(failure: unknown): Promise<CardOutcome> {
    const isLoggedOut =
      toTerminalError(failure).code === SumupErrorCode.TRANSACTION_FAILED &&
      (await this.inTurn(() => this.login.hasExpired()));
    return isLoggedOut ? { kind: 'logged-out' } : { kind: 'unpaid', failure };
  }

  private inTurn<T>(run: () => Promise<T>): Promise<T> {
    const result = this.turn.then(run);
    this.turn = result.catch(() => undefined);
    return result;
  }

  private show({ isWanted }: CardOrder, stage: ChipPinAuthStage): void {
    if (isWanted()) {
      this.progress.set({ stage });
    }
  }
}
