import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import type { JobRecord } from '../jobs/model/job-record';
import { fleetCurrency, formatCurrency } from '../jobs/model/money';
import { LoggingService } from '../logging/logging.service';
import { SumupTerminal, TerminalTransaction } from '../platform/sumup-terminal';
import { answerOf } from './answer-of';
import { answered, CardAttempt, foreignTxId, isToBePaid, TransactionDetails } from './model/card-attempt';
import { isAnswer, nameOf, SumupErrorCode } from './model/terminal-error';

/** What is on it is good to know, and no more. In milliseconds. */
const receiptLimit = 15_000;

/** What the terminal says of one attempt: the payment, or why there is none. */
export interface Finding {
  readonly transaction?: TransactionDetails;
  readonly failure?: unknown;
  /** The passenger has paid, and nobody knew that. */
  readonly isNews?: boolean;
}

/** Brings what the terminal has on record onto the job. */
@Injectable({ providedIn: 'root' })
export class TerminalRecordService {
  private readonly logger = inject(LoggingService).getLogger('TerminalRecordService');
  private readonly terminal = inject(SumupTerminal);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly alerts = inject(AlertPresenterService);

  /** The payments that have been found so far, by the terminal's keys. */
  private readonly found = new Set<string>();

  /** What the terminal has on record. Fails when it doesn't tell, and the passenger may have paid. */
  async readBack(attempt: CardAttempt, accessToken: string): Promise<Finding> {
    const key = foreignTxId(attempt);
    let transaction: TransactionDetails;
    try {
      const record = await answerOf(this.terminal.getTransactionHistory(key, accessToken));
      if (!record.status) {
        throw SumupErrorCode.TRANSACTION_FAILED;
      }
      this.logger.info('readBack', key, record.status);
      transaction = await this.withReceipt(record, accessToken);
    } catch (failure) {
      this.logger.warn('readBack', key, nameOf(failure));
      const isDue = isToBePaid(this.deviceStore.activeJob.value, attempt.journey);
      if (!isAnswer(failure) || (attempt.isAuthorised && isDue)) {
        throw failure;
      }
      if (attempt.isAuthorised) {
        // The next passenger is not to wait for a record that the terminal has lost.
        this.tell('jobPayment.cardCharge.lateUnknown', attempt.journey);
      }
      this.change((job) => answered(job, attempt));
      return { failure };
    }
    this.change((job) => answered(job, attempt, transaction));
    const isNews = transaction.transactionStatus === 'SUCCESSFUL' && !this.found.has(key);
    if (isNews) {
      this.found.add(key);
    }
    return { transaction, isNews };
  }

  private async withReceipt(found: TerminalTransaction, accessToken: string): Promise<TransactionDetails> {
    const receipt = await answerOf(this.terminal.getReceiptDetails(found, accessToken), receiptLimit).catch(
      (failure: unknown) => {
        this.logger.warn('withReceipt', nameOf(failure));
        return { cardNumber: found.cardNumber, authCode: '0000', deviceId: '0000000000', expiry: '00/00' };
      },
    );
    return {
      transactionStatus: found.status,
      amount: found.amount,
      cardNumber: receipt.cardNumber,
      cardExpDate: receipt.expiry,
      deviceId: receipt.deviceId,
      authCode: receipt.authCode,
    };
  }

  /** Of the job as it is now. */
  change(changes: (job: ActiveJob) => JobRecord): void {
    const job = this.deviceStore.activeJob.value;
    if (job) {
      this.deviceStore.updateActiveJob(job, changes(job));
    }
  }

  get currency(): 'GBP' | 'EUR' {
    return fleetCurrency(this.appState.driverConfig.value?.countryCode);
  }

  money(amount: number): string {
    return formatCurrency(amount, this.currency);
  }

  /** The journey was cancelled, or paid in another way. */
  tell(key: string, job: number, amount = 0): void {
    void this.alerts.show({ message: { key, params: { job, amount: this.money(amount) } } });
  }
}
