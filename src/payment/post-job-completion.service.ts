import { inject, Injectable, Type } from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
import { Decimal } from 'decimal.js';
import { filter, map, merge } from 'rxjs';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { fleetCurrency } from '../jobs/model/money';
import { firstValue } from '../ui/streams';
import { EarningsModalComponent } from './earnings-modal.component';
import { RatePassengerModalComponent } from './rate-passenger-modal.component';

/** What the driver sees after a job: what it brought, and the question how the passenger was. */
@Injectable({ providedIn: 'root' })
export class PostJobCompletionService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly portal = inject(DriverPortalService);
  private readonly sheets = inject(SheetPresenterService);

  onReady(): void {
    this.jobUpdates.forcedCompletions.subscribe((job) => this.onForcedCompletion(job));
  }

  /**
   * The fallback is what the app itself makes of the job, in the currency's units. It may differ from what the fleet
   * pays, so it is shown only when that doesn't say. Keep no driver waiting for this: an answer may take long.
   */
  async showEarnings(jobId: number | undefined, currency: 'GBP' | 'EUR', fallback = () => 0): Promise<void> {
    await this.open(EarningsModalComponent, jobId, async () => {
      const amount = (await this.earningsOf(jobId)) || fallback();
      return amount === 0 ? null : { componentProps: { amount, currency } };
    });
  }

  async showPassengerRating(jobId: number | undefined): Promise<void> {
    // The answer goes over the link, which ends with the shift.
    if (this.appState.isSignedOn.value) {
      await this.open(RatePassengerModalComponent, jobId, async () => ({
        componentProps: { jobNo: jobId },
        backdropDismiss: false,
      }));
    }
  }

  private onForcedCompletion(job: ActiveJob): void {
    const config = this.appState.driverConfig.value;
    if (config?.jobConfig.showDriverSummary) {
      void this.showEarnings(job.id, fleetCurrency(config.countryCode));
    }
    if (config && job.isPassengerToRate(config.jobConfig)) {
      void this.showPassengerRating(job.id);
    }
  }

  /** 0 when the fleet's back office does not say. */
  private async earningsOf(jobID: number | undefined): Promise<number> {
    const pence = this.portal
      .post<{ earnings?: number }>(DriverPortalVerb.EARNINGS, { jobID })
      .pipe(map(({ earnings }) => earnings ?? 0));
    try {
      return new Decimal(await firstValue(pence)).div(100).toDecimalPlaces(2).toNumber();
    } catch {
      return 0;
    }
  }

  /** Opens the dialog unless there are no options for it. It closes with a logout, and when the next job comes. */
  private async open(
    component: Type<unknown>,
    jobId: number | undefined,
    prepare: () => Promise<Omit<ModalOptions, 'component'> | null>,
  ): Promise<void> {
    const driver = String(this.appState.driverAndFleet);
    const options = await prepare();
    // The dialog waits for the answer to an open offer, and that may bring the next job.
    await firstValue(this.appState.hasOffer.pipe(filter((isOpen) => !isOpen)));
    const isOnNext = this.deviceStore.activeJob.value && !this.deviceStore.isActiveJob({ id: jobId });
    if (!options || isOnNext || String(this.appState.driverAndFleet) !== driver) {
      return;
    }
    const ends = merge(
      this.deviceStore.jobHandover.pipe(filter((job) => job !== null)),
      this.appState.isLoggedOn.pipe(filter((isLoggedOn) => !isLoggedOn)),
    );
    await this.sheets.presentUntil(ends, { component, ...options });
  }
}
