import { inject, Injectable } from '@angular/core';
import { CanActivate, GuardResult, RedirectCommand, Router } from '@angular/router';

import { jobPage } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { isActiveJobWithStop, JobProgression } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { injectLazy } from '../ui/inject-lazy';

/**
 * Leads a driver who has a job to its page in place of the home page, after a restart too. Only from then on is the
 * dispatch server told what the driver does: before, the app would report a driver on a job as free.
 */
@Injectable({ providedIn: 'root' })
export class OnJobGuard implements CanActivate {
  private readonly logger = inject(LoggingService).getLogger('OnJobGuard');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly router = inject(Router);
  // Most drivers come here without a job.
  private readonly signOnHandler = injectLazy(() =>
    import('../signon/sign-on-handler').then((m) => m.SignOnHandler),
  );
  private readonly alerts = injectLazy(() =>
    import('../app/alerts/alert-presenter.service').then((m) => m.AlertPresenterService),
  );

  async canActivate(): Promise<GuardResult> {
    const job = this.deviceStore.activeJob.value;
    if (!isActiveJobWithStop(job) || job.jobProgression === JobProgression.DONE) {
      if (job) {
        const { currentDestinationIndex, stops, jobProgression } = job;
        this.logger.error('canActivate', 'Job is not viable. Clearing.', {
          currentDestinationIndex,
          jobProgression,
          stopCount: stops?.length,
        });
        this.deviceStore.clearActiveJob();
      }
      this.appState.markDriverStatusAsInit();
      return true;
    }
    const isRestarted = !this.appState.isSignedOn.value;
    this.appState.setDriverStatus({ notify: !isRestarted });
    this.appState.markDriverStatusAsInit();
    try {
      await this.signOn();
    } catch (error) {
      this.logger.error('canActivate', error);
      return (await this.wantsRetry(error)) && this.canActivate();
    }
    return this.openJob(isRestarted);
  }

  private async signOn(): Promise<void> {
    if (!this.appState.isSignedOn.value) {
      const handler = await this.signOnHandler();
      await firstValue(handler.signOn('login.resumeJob'));
    }
  }

  /** The job may have ended, or got its number, while the driver signed on. */
  private openJob(isRestarted: boolean): GuardResult {
    const job = this.deviceStore.activeJob.value;
    if (!job) {
      return true;
    }
    // A passenger may be standing there with the money. A job without charges would end there by itself.
    const isAtPayment =
      isRestarted && job.jobProgression === JobProgression.PAY && (job.charges?.length ?? 0) > 0;
    const url = this.router.parseUrl(isAtPayment ? `${jobPage(job)}/pay` : jobPage(job));
    // In place of the page that the driver comes from: back from the job is no way.
    return new RedirectCommand(url, { replaceUrl: true });
  }

  /** An alert that closes without an answer means no, or the driver would wait for a page that never comes. */
  private async wantsRetry(failure: unknown): Promise<boolean> {
    const alerts = await this.alerts();
    const { role } = await alerts.ask({
      header: 'error.websocket.signOnFailed',
      message: failure instanceof Error ? { text: failure.message } : 'error.generic',
      buttons: [
        { text: 'common.cancel', role: 'cancel' },
        { text: 'common.retry', role: 'retry' },
      ],
    });
    return role === 'retry';
  }
}
