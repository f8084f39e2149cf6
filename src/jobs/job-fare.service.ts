import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobFareMeter } from '../faremeter/job-fare-meter';
import { firstValue } from '../ui/streams';
import { ActiveJob } from './model/active-job';
import { canSelectTariff } from './model/fare-meter-tariff';
import { JobProgression } from './model/job-record';
import { currencySymbol } from './model/money';

/** Keeps the fare meter, and the fare shown without one, in line with the control centre's changes of the job. */
@Injectable({ providedIn: 'root' })
export class JobFareService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly meter = inject(JobFareMeter);

  /**
   * Chooses the charge and the tariff that the meter runs on, before the job takes the place of the active one. With a
   * passenger on board a ride stays as it began, and so does every job until the fleet's settings are there.
   */
  prepare(job: ActiveJob, isNewFromStreetHire: boolean): void {
    const before = this.deviceStore.activeJob.value;
    const config = this.appState.driverConfig.value;
    if (config && (isNewFromStreetHire || !job.hasPassenger)) {
      job.setFMSettings(config, this.isInTariffSelectionMode(job, isNewFromStreetHire));
    } else if (before) {
      job.keepFMSettings(before, currencySymbol(config?.countryCode));
    }
    job.keepFare(before?.charges);
  }

  /**
   * Brings the meter to the job as it is now. A street hire that became a job starts it, however long the passenger has
   * been on board by then.
   */
  follow(job: ActiveJob, isNewFromStreetHire: boolean): void {
    if (!this.appState.driverConfig.value) {
      void this.followOnceConfigured(job, isNewFromStreetHire);
      return;
    }
    const isSelecting = this.isInTariffSelectionMode(job, isNewFromStreetHire);
    const tariffs = job.availableFMTariffs ?? [];
    // Until the driver has chosen one, there is no meter to put out, but maybe the word that the app was restarted.
    const isToBeChosen = tariffs.length > 0 && !job.selectedTariff;
    if (!job.fareMeterCharge && !isToBeChosen) {
      this.meter.end();
    } else if (!isNewFromStreetHire) {
      this.meter.restart(job);
    } else if (job.jobProgression === JobProgression.PAY) {
      // The passenger is getting out, and the driver enters the fare.
    } else if (isSelecting && tariffs.length > 1) {
      this.meter.showTariffPicker(tariffs, () => this.startWithChosenTariff(job, true));
    } else {
      this.meter.start(job, true);
    }
    this.meter.showFare(job);
  }

  /** The passenger is on board. Where there are several tariffs, the driver chooses first. */
  start(job: ActiveJob): void {
    const tariffs = job.availableFMTariffs ?? [];
    if (tariffs.length > 1) {
      this.meter.showTariffPicker(tariffs, () => this.startWithChosenTariff(job));
    } else {
      this.meter.start(job);
    }
    this.meter.showFare(job);
  }

  /** A change may come between the sign-on and the settings of the shift. */
  private async followOnceConfigured(changed: ActiveJob, isNewFromStreetHire: boolean): Promise<void> {
    await firstValue(this.appState.driverConfig.pipe(filter((config) => config !== null)));
    const job = this.deviceStore.activeJob.value?.copy();
    if (job && this.deviceStore.isActiveJob(changed)) {
      this.prepare(job, isNewFromStreetHire);
      const { charges, availableFMTariffs, selectedTariff, fareMeterTariffDefinition } = job;
      this.deviceStore.updateActiveJob(job, {
        charges,
        availableFMTariffs,
        selectedTariff,
        fareMeterTariffDefinition,
      });
      this.follow(job, isNewFromStreetHire);
    }
  }

  private startWithChosenTariff(job: ActiveJob, isUnderWay?: boolean): void {
    const current = this.deviceStore.activeJob.value;
    if (current && this.deviceStore.isActiveJob(job)) {
      this.meter.start(current, isUnderWay);
    }
  }

  private isInTariffSelectionMode(job: ActiveJob, isNewFromStreetHire: boolean): boolean {
    const config = this.appState.driverConfig.value;
    return (
      (isNewFromStreetHire || !!job.canFareMeterTariffChangeMidJob) && !!config && canSelectTariff(config)
    );
  }
}
