import { inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { BehaviorSubject, map } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import { isCharged } from '../cardterminal/model/card-attempt';
import { JobAlreadyCompletedError } from '../jobs/job-requests.base';
import { JobStageService } from '../jobs/job-stage.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { isPaidByBookedCard } from '../jobs/messages/job-complete-message';
import { ActiveJob, AuthFailureAction } from '../jobs/model/active-job';
import { StopReportService } from '../jobs/stop-report.service';
import { LoggingService } from '../logging/logging.service';
import { needsSignature } from '../onjob/model/payment-rules';
import { injectLazy } from '../ui/inject-lazy';
import { ObservableValue } from '../ui/streams';
import { CompletedJobService } from './completed-job.service';
import { CardAuthError } from './model/card-auth-error';
import { PaymentAlertsController } from './payment-alerts.controller';
import { Bill, PaymentChargesService } from './payment-charges.service';
import { Signature, SignatureService } from './signature.service';

type GoOn = () => Promise<void>;

/** Takes the payment of one job, for the page that provides it. */
@Injectable()
export class JobPaymentService {
  private readonly logger = inject(LoggingService).getLogger('JobPaymentService');
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly stage = inject(JobStageService);
  private readonly reports = inject(StopReportService);
  private readonly charges = inject(PaymentChargesService);
  private readonly alerts = inject(PaymentAlertsController);
  private readonly signatures = inject(SignatureService);
  private readonly completedJob = inject(CompletedJobService);
  private readonly cardTerminal = injectLazy(() =>
    import('../cardterminal/card-terminal.controller').then((m) => m.CardTerminalController),
  );
  /** A page keeps its address for life. */
  private readonly address = inject(Router).url;

  private readonly completion = new BehaviorSubject(false);
  /** From the first word to the server on, unless that comes to nothing. */
  readonly isCompleted: ObservableValue<boolean> = this.completion;

  private isPaying = false;
  /** Whoever has signed need not do so again, whatever goes wrong after that. */
  private signature: Signature | null = null;
  /** What the driver has chosen after the card was declined. It stays with the job until there is something else to pay. */
  readonly authFailureAction = toSignal(
    this.deviceStore.activeJob.pipe(map((job) => job?.authFailureAction)),
  );

  /** Has the customer sign where that is needed, and completes the job. One tap at a time. */
  async pay(currentBill: () => Promise<Bill>): Promise<void> {
    await this.once(async () => {
      const bill = await currentBill();
      if (isPaidByBookedCard(bill.job) && this.authFailureAction() === AuthFailureAction.PAY_CASH) {
        await this.alerts.displayWaitForCashConversionMsg(bill.job);
      } else if (await this.isSigned(bill)) {
        const goOn = await this.completeAfterCard(bill, currentBill);
        await goOn?.();
      }
    });
  }

  /** Has the passenger of a cash job pay at the card terminal, and completes the job with that. */
  async payByCard(currentBill: () => Promise<Bill>): Promise<void> {
    await this.once(async () => {
      const cardBill = async () => this.charges.cardBill(await currentBill());
      if (await this.isSigned(await cardBill())) {
        let completion: Promise<GoOn | null> = Promise.resolve(null);
        const complete = (paid: number) => (completion = this.completeByCard(paid, cardBill));
        await (await this.cardTerminal()).present(cardBill, complete);
        await (
          await completion
        )?.();
      }
    });
  }

  private async once(payment: () => Promise<void>): Promise<void> {
    if (this.isPaying) {
      return;
    }
    this.isPaying = true;
    try {
      await payment();
    } finally {
      // Once it is paid, the page is on its way out.
      this.isPaying = this.completion.value;
    }
  }

  private async isSigned(bill: Bill): Promise<boolean> {
    // What the server has been told before a restart, it has with the signature.
    if (isToBeSigned(bill) && !this.deviceStore.activeJob.value?.bookedCard) {
      this.signature ??= await this.signatures.navigateToSignature(this.address, bill.job);
      return this.signature !== null;
    }
    return true;
  }

  /**
   * Completes the job unless the driver leaves it for now. The card terminal may have charged the passenger, though the
   * driver or the control centre has another payment in mind.
   */
  private async completeAfterCard(paid: Bill, currentBill: () => Promise<Bill>): Promise<GoOn | null> {
    const job = this.deviceStore.activeJob.value;
    if (!job || !isCharged(job)) {
      return this.completeJob(paid, currentBill);
    }
    const cardBill = async () => this.charges.cardBill(await currentBill());
    const answer = await (await this.cardTerminal()).askBeforeOtherPayment(job, cardBill);
    if (answer === 'otherwise') {
      return this.completeJob(paid, currentBill);
    }
    return answer && (await this.isSigned(answer)) ? this.completeJob(answer) : null;
  }

  /** The price may have changed while the passenger was paying. */
  private async completeByCard(paid: number, cardBill: () => Promise<Bill>): Promise<GoOn | null> {
    const bill = await (await this.cardTerminal()).collectRest(paid, cardBill);
    return bill ? this.completeJob(bill) : null;
  }

  /**
   * Gives what leads on from a job that is complete, or null. The control centre may have changed what there is to pay
   * since the driver has taken it: then the page shows the new price, and the driver taps again.
   */
  private async completeJob(paid: Bill, currentBill = () => Promise.resolve(paid)): Promise<GoOn | null> {
    const bill = await currentBill();
    const { job } = bill;
    if (bill.total !== paid.total || job.paymentMethod !== paid.job.paymentMethod) {
      return null;
    }
    const held = this.deviceStore.activeJob.value ?? job;
    // The terminal may have tried since the bill was made.
    job.chipAndPinDetails = held.chipAndPinDetails;
    const { signData, name } = (isToBeSigned(bill) && this.signature) || {};
    this.completion.next(true);
    try {
      await this.jobUpdates.completePayment(job, this.charges.quantitiesForJobComplete(job), signData, name);
    } catch (error) {
      this.logger.warn('completeJob', error);
      const isOver = error instanceof JobAlreadyCompletedError;
      if (isOver && !this.stage.isCurrent(job)) {
        return () => this.completedJob.resumeJob(job);
      }
      this.completion.next(false);
      if (isOver) {
        // The page shows how it is to be paid now.
        return null;
      }
      if (error instanceof CardAuthError) {
        await this.onDeclined(job, error.message);
        return null;
      }
      return (await this.alerts.displayError(held, error)) ? this.completeJob(paid, currentBill) : null;
    }
    return () => this.completedJob.postCompleteJob(bill);
  }

  private async onDeclined(job: ActiveJob, reason: string): Promise<void> {
    const answer = await this.alerts.displayCardError(job, reason);
    if (answer === 'try-again') {
      this.deviceStore.updateActiveJob(job, { authFailureAction: AuthFailureAction.TRY_AGAIN });
    } else if (answer === 'pay-cash') {
      await this.requestCash(job);
    }
  }

  /** Only the control centre can make a card job a cash job. */
  private async requestCash(job: ActiveJob): Promise<void> {
    this.deviceStore.updateActiveJob(job, { authFailureAction: AuthFailureAction.PAY_CASH });
    this.reports.report(job, { kind: 'cash-wanted' });
    await this.alerts.displayWaitForCashConversionMsg(job);
  }
}

/** A fleet may want the card holder's hand as well. */
function isToBeSigned({ job, config }: Bill): boolean {
  return needsSignature(job) || (!!job.usingChipAndPinAuth && config.jobConfig.chipAndPinRequiresSignature);
}
