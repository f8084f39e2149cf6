import { inject, Injectable } from '@angular/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import type { JobRecord } from '../jobs/model/job-record';
import { LoggingService } from '../logging/logging.service';
import { Analytics } from '../platform/analytics';
import { CardNewsService } from './card-news.service';
import {
  answered,
  attemptsBefore,
  authorised,
  begun,
  CardAttempt,
  failed,
  isNetworkFailure,
  isPaidByOther,
  isToBePaid,
  nextAttempt,
  succeeded,
  TransactionDetails,
} from './model/card-attempt';
import { CardOutcome, CardRecord, failureOf } from './model/card-payment';
import { nameOf, toTerminalError } from './model/terminal-error';
import { NoTransaction, TerminalRecordService } from './terminal-record.service';

/** Keeps with each journey what its passenger's card was asked for, and what the terminal says has come of that. */
@Injectable({ providedIn: 'root' })
export class CardAttemptsService {
  private readonly logger = inject(LoggingService).getLogger('CardAttemptsService');
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly records = inject(TerminalRecordService);
  private readonly news = inject(CardNewsService);
  private readonly analytics = inject(Analytics);

  /** What has to be accounted for before the journey's passenger is asked for money. */
  before(journey: number): CardAttempt[] {
    const job = this.deviceStore.activeJob.value;
    return job ? attemptsBefore(job, journey) : [];
  }

  /** Has the attempt on the phone before there is anything to forget. Fails when the job can't be paid any more by then. */
  async begin(journey: number, payableJob: () => Promise<ActiveJob>): Promise<CardAttempt> {
    const job = await payableJob();
    const attempt = nextAttempt(job, journey);
    this.deviceStore.updateActiveJob(job, begun(job, attempt));
    try {
      await this.deviceStore.activeJobStored();
      await payableJob();
    } catch (failure) {
      this.change((held) => answered(held, attempt));
      throw failure;
    }
    this.analytics.trackEvent('CHIP_PIN_AUTH_ATTEMPTS', { type: 'auth attempt' });
    return attempt;
  }

  /** The terminal says that it has the money. */
  authorise(attempt: CardAttempt): void {
    this.change((job) => authorised(job, attempt));
  }

  /** Asks the terminal's record what has come of an attempt. */
  async settle(attempt: CardAttempt): Promise<CardRecord> {
    let record: TransactionDetails | NoTransaction;
    try {
      record = await this.records.read(attempt);
    } catch (failure) {
      return { kind: 'unclear', failure };
    }
    return 'failure' in record ? this.onMissing(attempt, record) : this.onFound(attempt, record);
  }

  /** What the journey's attempts so far have come to. That is clear only when the terminal accounts for each of them. */
  async settleAll(journey: number): Promise<CardRecord> {
    for (const attempt of this.before(journey)) {
      const outcome = await this.settle(attempt);
      if (outcome.kind === 'unclear' || (outcome.kind === 'paid' && attempt.journey === journey)) {
        return outcome;
      }
    }
    return { kind: 'unpaid' };
  }

  /** For the fleet's figures. */
  count(journey: number, outcome: CardOutcome): void {
    if (outcome.kind === 'paid') {
      this.change((job) => succeeded(job, journey));
      this.analytics.trackEvent('CHIP_PIN_AUTH_SUCCESSES', { type: 'SUCCESS' });
      return;
    }
    const failure = failureOf(outcome);
    const { code } = toTerminalError(failure);
    this.logger.warn('count', nameOf(failure));
    this.change((job) => failed(job, journey, code));
    this.analytics.trackEvent(
      isNetworkFailure(code) ? 'CHIP_PIN_AUTH_NETWORK_FAILURES' : 'CHIP_PIN_AUTH_MISC_FAILURES',
      { type: nameOf(failure) },
    );
  }

  private onFound(attempt: CardAttempt, found: TransactionDetails): CardRecord {
    const job = this.deviceStore.activeJob.value;
    const isSecond = !!job && isPaidByOther(job, attempt);
    this.change((held) => answered(held, attempt, found));
    if (found.transactionStatus !== 'SUCCESSFUL') {
      return { kind: 'unpaid' };
    }
    this.news.onPaid(attempt, found.amount, isSecond);
    return { kind: 'paid', amount: found.amount, authCode: found.authCode };
  }

  private onMissing(attempt: CardAttempt, { failure }: NoTransaction): CardRecord {
    if (attempt.isAuthorised) {
      if (isToBePaid(this.deviceStore.activeJob.value, attempt.journey)) {
        return { kind: 'unclear', failure };
      }
      // The next passenger is not to wait for a record that the terminal has lost.
      this.news.tellOfUnclear(attempt.journey);
    }
    this.change((job) => answered(job, attempt));
    return { kind: 'unpaid', failure };
  }

  /** Of the job as it is now. */
  private change(changes: (job: ActiveJob) => JobRecord): void {
    const job = this.deviceStore.activeJob.value;
    if (job) {
      this.deviceStore.updateActiveJob(job, changes(job));
    }
  }
}
