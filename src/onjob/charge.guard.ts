/*
 * Decides what happens when a job reaches payment. A job with charges, or one for which the
 * payment rules want a page, is let through; any other is completed here, after which the driver
 * is released and sent home. If the completion fails, or the job goes on with other passengers,
 * the answer is false and the driver stays. Failures are explained in an alert, unless the job was
 * ended or moved on elsewhere.
 */
import { inject, Injectable } from '@angular/core';
import { CanActivate, GuardResult, RedirectCommand, Router } from '@angular/router';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertText } from '../app/alerts/alert-texts.service';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { isLinkFailure } from '../dispatch/socket/websocket.service';
import { JobAlreadyCompletedError } from '../jobs/job-requests.base';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { CardAuthError } from '../payment/model/card-auth-error';
import { Platform } from '../platform/platform';
import { needsPaymentPage } from './model/payment-rules';

/** Opens the payment page for a job with something to pay or to sign, and completes any other job itself. */
@Injectable({ providedIn: 'root' })
export class ChargeGuard implements CanActivate {
  private readonly logger = inject(LoggingService).getLogger('ChargeGuard');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly platform = inject(Platform);
  private readonly router = inject(Router);

  /** False leaves the driver on the job's page. */
  async canActivate(): Promise<GuardResult> {
    const job = this.deviceStore.activeJob.value;
    // Covers a missing job as well as one at another stage.
    if (job?.jobProgression !== JobProgression.PAY) {
      this.logger.error('canActivate', 'No active job to pay');
      return false;
    }
    // Decided before the config is read, so a job with charges opens the page even without one.
    if (job.charges?.length) {
      return true;
    }
    const config = this.appState.driverConfig.value;
    if (!config) {
      this.logger.error('canActivate', 'No driver config');
      await this.tellWhy('error.websocket.toast.jobUpdate');
      return false;
    }
    // Only when the rules want no page does the right side run, and its result becomes the answer
    // of the guard.
    return needsPaymentPage(job, config, this.platform.isDevice) || this.complete(job);
  }

  private async complete(job: ActiveJob): Promise<GuardResult> {
    this.logger.info('complete', 'Job complete without payment page');
    try {
      await this.jobUpdates.completePayment(job);
    } catch (error) {
      this.logger.warn('complete', error);
      // A job that the control centre has ended or moved on comes with a notice of its own.
      if (!(error instanceof JobAlreadyCompletedError)) {
        await this.tellWhy(reasonOf(error));
      }
      return false;
    }
    // A job that is still active after a successful completion has further stops, so the driver
    // must not be released yet.
    if (this.deviceStore.activeJob.value) {
      this.logger.info('complete', 'Group job continuing without payment page');
      return false;
    }
    // Runs once the completion has succeeded and no job is left.
    this.jobUpdates.releaseDriver();
    // In place of the job's page, to which no way leads back.
    return new RedirectCommand(this.router.parseUrl(AppRoute.Home), { replaceUrl: true });
  }

  private async tellWhy(reason: AlertText): Promise<void> {
    await this.alerts.show({ header: 'error.websocket.jobCompleteError', message: reason });
  }
}

/**
 * Picks the text for the alert. A card error shows its own message as plain text, or a standard
 * one if that is empty; a link failure has its own text, and everything else gets the generic one.
 */
function reasonOf(error: unknown): AlertText {
  if (error instanceof CardAuthError) {
    return error.message ? { text: error.message } : 'jobPayment.cardPayment.paymentDeclined';
  }
  return isLinkFailure(error) ? 'error.websocket.toast.jobUpdate' : 'error.generic';
}
