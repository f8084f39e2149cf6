import { inject, Injectable } from '@angular/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import type { JobMeter } from '../jobs/job-meter';
import type { ActiveJob } from '../jobs/model/active-job';
import type { FareMeterTariff } from '../jobs/model/job-record';
import { injectLazy, untilLoaded } from '../ui/inject-lazy';

/** Stands for the meter from launch on. The meter itself follows at once, but keeps no first screen waiting. */
@Injectable({ providedIn: 'root' })
export class LazyJobMeter implements JobMeter {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly meter = untilLoaded(
    injectLazy(() => import('./job-fare-meter').then((m) => m.JobFareMeter)),
  );

  start(job: ActiveJob): void {
    this.use((meter) => meter.start(job));
  }

  restart(job: ActiveJob): void {
    this.use((meter) => meter.restart(job));
  }

  showTariffPicker(tariffs: readonly FareMeterTariff[], onChosen: () => void): void {
    this.use((meter) => meter.showTariffPicker(tariffs, onChosen));
  }

  showFare(job: ActiveJob): void {
    this.use((meter) => meter.showFare(job));
  }

  end(): void {
    this.use((meter) => meter.end());
  }

  /** What was meant for one job is not done to the next. */
  private use(run: (meter: JobMeter) => void): void {
    const job = this.deviceStore.activeJob.value;
    void this.meter.then((meter) => {
      if (job && this.deviceStore.isActiveJob(job)) {
        run(meter);
      }
    });
  }
}
