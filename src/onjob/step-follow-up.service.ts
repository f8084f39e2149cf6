import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

import { jobPage } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { AdviseArrivalToastControllerService } from '../jobs/advise-arrival-toast.controller';
import { JobFareService } from '../jobs/job-fare.service';
import { ActiveJob, JobProgression } from '../jobs/model/active-job';
import { MeterPauseService } from './meter-pause.service';

/** What a new state of the job brings with it. */
@Injectable({ providedIn: 'root' })
export class StepFollowUpService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly fare = inject(JobFareService);
  private readonly meterPause = inject(MeterPauseService);
  private readonly arrivalAdvice = inject(AdviseArrivalToastControllerService);
  private readonly navigation = inject(NavController);

  /** Resolves when the driver can go on. */
  async run(job: ActiveJob): Promise<void> {
    const { jobProgression } = job;
    // The server hears of it with the next message.
    this.appState.setDriverStatus({
      isArrived: jobProgression === JobProgression.ARRIVED,
      isPOB: jobProgression >= JobProgression.POB,
    });
    if (jobProgression === JobProgression.ARRIVED) {
      this.adviseArrivalIfRequired(job);
    } else if (jobProgression === JobProgression.POB) {
      this.fare.start(job);
    } else if (jobProgression === JobProgression.PAY) {
      this.meterPause.pause(job);
      await this.navigation.navigateForward(`${jobPage(job)}/pay`);
    }
  }

  /** Once for each journey: the driver then knows how the customer hears of the arrival. */
  private adviseArrivalIfRequired(job: ActiveJob): void {
    if (job.isAAMsgSent) {
      return;
    }
    this.deviceStore.updateActiveJob(job, { isAAMsgSent: true });
    const advice = job.ringbackArriveReq ? 'ringbackAdviseAlert' : job.smsArriveReq && 'smsTextAdviseAlert';
    if (advice && !this.appState.driverConfig.value?.jobConfig.showMinimalRingbackInfo) {
      void this.arrivalAdvice.present(`jobNavigation.${advice}.actionMessage`);
    }
  }
}
