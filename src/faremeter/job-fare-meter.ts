import { inject, Injectable } from '@angular/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import type { FareMeterTariff } from '../jobs/model/job-record';
import { FareMeterOverlayService } from './fare-meter-overlay.service';
import { FareMeterService } from './fare-meter.service';
import { FareMeterRunState } from './model/fare-meter-reading';
import { OnJobFareDisplayService } from './on-job-fare-display.service';
import { TariffPickerService } from './tariff-picker.service';

/** The meter, and the fare that is shown without one, as the course of a job drives them. */
@Injectable({ providedIn: 'root' })
export class JobFareMeter {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly meter = inject(FareMeterService);
  private readonly display = inject(OnJobFareDisplayService);
  private readonly picker = inject(TariffPickerService);

  constructor() {
    inject(FareMeterOverlayService).followMeter();
  }

  /** At a later stop the journey goes on; the driver may have chosen another tariff for the rest of it. */
  start(job: ActiveJob, isUnderWay?: boolean): void {
    if (this.meter.runState === FareMeterRunState.RUNNING) {
      this.meter.restart(job, true);
    } else {
      this.meter.start(job, isUnderWay);
    }
  }

  /** Goes on with the job's charges and tariff as they are now. */
  restart(job: ActiveJob): void {
    this.meter.restart(job);
  }

  /** Lets the driver choose, and then calls `onChosen`. */
  showTariffPicker(tariffs: readonly FareMeterTariff[], onChosen: () => void): void {
    if (this.canChoose) {
      void this.picker.showTariffPicker(tariffs, onChosen);
    } else {
      onChosen();
    }
  }

  /** Shows the fare of a job that runs without the meter. */
  showFare(job: ActiveJob): void {
    this.display.update(job);
  }

  /** Puts the meter out, and the fare with it. */
  end(): void {
    this.meter.cancel();
    this.display.reset();
  }

  /** Once on its way, not every job can change to another tariff, and one without its meter has no use for any. */
  private get canChoose(): boolean {
    const { runState, isInterrupted } = this.meter.reading.value;
    return runState === FareMeterRunState.IDLE
      ? !isInterrupted
      : !!this.deviceStore.activeJob.value?.canFareMeterTariffChangeMidJob;
  }
}
