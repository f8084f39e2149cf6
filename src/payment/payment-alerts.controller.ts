import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { filter, merge } from 'rxjs';

import { AlertOptions, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ReconnectionService } from '../dispatch/link/reconnection.service';
import { AnyMsg, Msg } from '../dispatch/messages/msg';
import { isLinkFailure } from '../dispatch/socket/websocket.service';
import { JobStageService } from '../jobs/job-stage.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { hasSameCard } from '../jobs/model/merge-job-update';
import { LoggingService } from '../logging/logging.service';

const reconnectTimeout = 30_000;

/** Tells why a payment did not go through, and asks how to go on. Each alert closes when it is out of date. */
@Injectable({ providedIn: 'root' })
export class PaymentAlertsController {
  private readonly logger = inject(LoggingService).getLogger('PaymentAlertsController');
  private readonly alerts = inject(AlertPresenterService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly stage = inject(JobStageService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly reconnection = inject(ReconnectionService);
  private readonly translate = inject(TranslateService);

  /** Whether the driver wants to try again, and there is a link to do so. */
  async displayError(job: ActiveJob, error: unknown): Promise<boolean> {
    const role = await this.ask(job, {
      message: { text: `${this.text('error.websocket.jobCompleteError')}.\n${this.reasonOf(error)}` },
      buttons: [
        { text: 'common.cancel', role: 'cancel' },
        { text: 'common.retry', role: 'retry' },
      ],
      mustAnswer: true,
    });
    return role === 'retry' && this.isLinked(job);
  }

  /** What the driver does about a declined card, with the server's reason for it. */
  async displayCardError(job: ActiveJob, reason: string): Promise<'pay-cash' | 'try-again' | undefined> {
    const declined = 'jobPayment.cardPayment.paymentDeclined';
    const role = await this.ask(job, {
      ...(reason ? { header: declined, message: { text: reason } } : { message: declined }),
      buttons: [
        { text: 'jobPayment.cardPayment.payCash', role: 'pay-cash' },
        { text: 'jobPayment.cardPayment.tryAgain', role: 'try-again' },
      ],
      mustAnswer: true,
    });
    if (role === 'pay-cash') {
      return role;
    }
    return role === 'try-again' && (await this.isLinked(job)) ? role : undefined;
  }

  async displayWaitForCashConversionMsg(job: ActiveJob): Promise<void> {
    await this.ask(job, { message: 'jobPayment.cardPayment.waitForCashConversion' });
  }

  /** Waits for a reconnect that is under way. */
  private async isLinked(job: ActiveJob): Promise<boolean> {
    try {
      await this.reconnection.waitForReconnect(reconnectTimeout);
      return true;
    } catch (error) {
      this.logger.warn('isLinked', error);
      return this.displayError(job, error);
    }
  }

  private async ask(job: ActiveJob, options: AlertOptions): Promise<string | undefined> {
    const isPaidOtherwise = this.deviceStore.activeJob.pipe(
      filter((active) => !active || active.paymentMethod !== job.paymentMethod || !hasSameCard(active, job)),
    );
    const until = merge(this.stage.whenLeft(job), isPaidOtherwise);
    return (await this.alerts.ask({ ...options, until })).role;
  }

  private reasonOf(error: unknown): string {
    if (error instanceof Msg) {
      return this.jobUpdates.refusalText(error as AnyMsg);
    }
    return isLinkFailure(error) ? this.text('error.websocket.toast.default') : (error as Error).message;
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
