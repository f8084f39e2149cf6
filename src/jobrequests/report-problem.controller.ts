import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

import { AlertPresenterService, Choice } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { SteadyClock } from '../app/device/steady-clock';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ChatMessagesService } from '../chat/chat-messages.service';
import { JobStageService } from '../jobs/job-stage.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { ActiveJob } from '../jobs/model/active-job';
import type { JobConfig } from '../jobs/model/job-config';
import { JobProgression } from '../jobs/model/job-record';
import { LoggingService } from '../logging/logging.service';
import { isNoShowDue, isNoShowOptionAvailable } from './model/no-show';
import { ReportProblemService } from './report-problem.service';

/** What can be reported beside the reasons that the fleet has set, which are their own text. */
const ProblemReason = { AUTO_NO_SHOW: Symbol('AUTO_NS'), OTHER: Symbol('OTHER') };

/** Lets the driver choose what is wrong with the job, and tells the control centre. */
@Injectable({ providedIn: 'root' })
export class ReportProblemController {
  private readonly logger = inject(LoggingService).getLogger('ReportProblemController');
  private readonly clock = inject(SteadyClock);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly chat = inject(ChatMessagesService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly reports = inject(ReportProblemService);
  private readonly stage = inject(JobStageService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly navigation = inject(NavController);

  /** Resolves when the problem is reported, or the driver has none. */
  async present(job: ActiveJob): Promise<void> {
    const config = this.appState.driverConfig.value?.jobConfig;
    if (!config) {
      this.logger.warn('present', 'Signed off');
      return;
    }
    const reason = await this.alerts.choose({
      header: `jobNavigation.reportProblemMenu.${job.isCourier ? 'title_courier' : 'title'}`,
      choices: this.choicesFor(job, config),
      until: this.stage.whenLeft(job),
    });
    if (reason === undefined) {
      return;
    }
    try {
      // Under the number that the job has by now.
      await this.reportProblem(reason, this.deviceStore.activeJob.value ?? job);
    } catch (error) {
      this.logger.warn('present', error);
      void this.errors.showToast();
    }
  }

  private choicesFor(job: ActiveJob, config: JobConfig): Choice<string | symbol>[] {
    const reasons = job.jobProgression < JobProgression.POB ? config.prePobProblem : config.postPobProblem;
    // The driver may come near, and time pass, while the sheet is open.
    const isNoShow = () =>
      isNoShowDue(this.deviceStore.activeJob.value ?? job, config, (time) => this.clock.since(time));
    return [
      ...(isNoShowOptionAvailable(job, config)
        ? [
            {
              text: 'jobNavigation.reportProblemMenu.noShow',
              value: ProblemReason.AUTO_NO_SHOW,
              isAvailable: isNoShow,
            },
          ]
        : []),
      ...reasons.map((text) => ({ text: { text }, value: text })),
      { text: 'jobNavigation.reportProblemMenu.other', value: ProblemReason.OTHER },
    ];
  }

  private async reportProblem(reason: string | symbol, job: ActiveJob): Promise<void> {
    if (reason === ProblemReason.AUTO_NO_SHOW) {
      await this.reportNoShow(job);
    } else if (typeof reason === 'string') {
      await this.reports.report(job.id, reason, () => this.chat.sendMessage(reason));
    } else {
      await this.navigation.navigateForward(AppRoute.Dispatch, {
        queryParams: { jobId: job.id, jobStatus: job.jobProgression, problem: true },
      });
    }
  }

  /** The driver wants the place on the queue back: the message says so itself, by the status that it bears. */
  private async reportNoShow(job: ActiveJob): Promise<void> {
    const { wantsPromotion } = this.appState.driverStatus.value;
    this.appState.setDriverStatus({ wantsPromotion: true, notify: false });
    try {
      await this.jobUpdates.sendAutoNoShowProblem(job.id);
    } catch (error) {
      this.appState.setDriverStatus({ wantsPromotion, notify: false });
      throw error;
    }
  }
}
