import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobMeter } from './job-meter';
import { ActiveJob } from './model/active-job';
import { canSelectTariff } from './model/fare-meter-tariff';
import { JobProgression } from './model/job-record';

/** Keeps the fare meter, and the fare shown without one, in line with the control centre's changes of the job. */
@Injectable({ providedIn: 'root' })
export class JobFareService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly meter = inject(JobMeter);

  /** Chooses the charge and the tariff that the meter runs on, before the job takes the place of the active one. */
  prepare(job: ActiveJob, isNewFromStreetHire: boolean): void {
    const config = this.appState.driverConfig.value;
    if (config) {
      const isSelecting = this.isInTariffSelectionMode(job, isNewFromStreetHire);
      // What the driver has chosen stands, also where it can't be changed on the way.
      const isChosen = !!job.selectedTariff;
      job.setFMSettings(config, isSelecting || isChosen || this.meter.isShowingTariffPicker);
    }
    job.keepFare(this.deviceStore.activeJob.value?.charges);
  }

  /** Brings the meter to the job as it is now. A street hire that became a job starts it: the passenger is on board. */
  follow(job: ActiveJob, isNewFromStreetHire: boolean): void {
    const isSelecting = this.isInTariffSelectionMode(job, isNewFromStreetHire);
    const tariffs = job.availableFMTariffs ?? [];
    if (!job.fareMeterCharge && !(isNewFromStreetHire && isSelecting && tariffs.length > 0)) {
      this.meter.end();
    } else if (!isNewFromStreetHire) {
      this.meter.restart(job);
    } else if (job.jobProgression === JobProgression.PAY) {
      // The passenger is getting out: a meter that starts now would show next to nothing.
    } else if (isSelecting && tariffs.length > 1) {
      this.meter.showTariffPicker(tariffs, () => this.startWithChosenTariff(job));
    } else {
      this.meter.start(job);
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

  end(): void {
    this.meter.end();
  }

  private startWithChosenTariff(job: ActiveJob): void {
    const current = this.deviceStore.activeJob.value;
    if (current && this.deviceStore.isActiveJob(job)) {
      this.meter.start(current);
    }
  }

  private isInTariffSelectionMode(job: ActiveJob, isNewFromStreetHire: boolean): boolean {
    const config = this.appState.driverConfig.value;
    return (
      (isNewFromStreetHire || !!job.canFareMeterTariffChangeMidJob) && !!config && canSelectTariff(config)
    );
  }
}
