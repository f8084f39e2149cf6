import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

import { AppRoute, jobPage } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { fleetCurrency } from '../jobs/model/money';
import { Bill, PaymentChargesService } from './payment-charges.service';
import { PostJobCompletionService } from './post-job-completion.service';

/** Takes the driver from a payment to what comes next. */
@Injectable({ providedIn: 'root' })
export class CompletedJobService {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly charges = inject(PaymentChargesService);
  private readonly dialogs = inject(PostJobCompletionService);
  private readonly navigation = inject(NavController);

  /** Leads to the job's next stop, or home and back on a queue. What the job has brought shows when the fleet tells. */
  async postCompleteJob(bill: Bill): Promise<void> {
    const { job, config } = bill;
    if (config.jobConfig.showDriverSummary) {
      void this.dialogs.showEarnings(job.id, fleetCurrency(config.countryCode), () =>
        this.charges.driverTotal(bill),
      );
    }
    if (this.deviceStore.activeJob.value) {
      await this.resumeJob(job);
      return;
    }
    this.jobUpdates.releaseDriver();
    await this.navigation.navigateRoot(AppRoute.Home);
    if (job.isPassengerToRate(config.jobConfig)) {
      await this.dialogs.showPassengerRating(job.id);
    }
  }

  /** Opens the page of the job, as long as there is one and the driver is not on another job by now. */
  async resumeJob(job: ActiveJob): Promise<void> {
    const active = this.deviceStore.activeJob.value;
    if (active && this.deviceStore.isActiveJob(job)) {
      await this.navigation.navigateBack(jobPage(active));
    }
  }
}
