import { inject, Injectable } from '@angular/core';

import { LoggingService } from '../logging/logging.service';
import { SumupTerminal, TerminalTransaction } from '../platform/sumup-terminal';
import { answerOf } from './answer-of';
import { CardAttempt, foreignTxId, TransactionDetails } from './model/card-attempt';
import { isAnswer, nameOf, SumupErrorCode } from './model/terminal-error';
import { TerminalLoginService } from './terminal-login.service';

/** What is on it is good to know, and no more. In milliseconds. */
const receiptLimit = 15_000;

/** The terminal knows of no payment, in the words that it has for that. */
export interface NoTransaction {
  readonly failure: unknown;
}

/** Reads what the terminal has on record. */
@Injectable({ providedIn: 'root' })
export class TerminalRecordService {
  private readonly logger = inject(LoggingService).getLogger('TerminalRecordService');
  private readonly terminal = inject(SumupTerminal);
  private readonly login = inject(TerminalLoginService);

  /** Fails when the terminal doesn't tell, and the passenger may have paid. */
  async read(attempt: CardAttempt): Promise<TransactionDetails | NoTransaction> {
    const accessToken = await this.login.accessToken();
    const key = foreignTxId(attempt);
    try {
      const record = await answerOf(this.terminal.getTransactionHistory(key, accessToken));
      if (!record.status) {
        throw SumupErrorCode.TRANSACTION_FAILED;
      }
      this.logger.info('read', key, record.status);
      return await this.withReceipt(record, accessToken);
    } catch (failure) {
      this.logger.warn('read', key, nameOf(failure));
      if (isAnswer(failure)) {
        return { failure };
      }
      throw failure;
    }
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
}
