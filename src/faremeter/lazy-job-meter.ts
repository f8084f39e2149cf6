import { Injectable } from '@angular/core';

import type { JobMeter } from '../jobs/job-meter';
import type { ActiveJob } from '../jobs/model/active-job';
import type { FareMeterTariff } from '../jobs/model/job-record';
import { injectLazy, untilLoaded } from '../ui/inject-lazy';

/** Stands for the meter from launch on. The meter itself follows at once, but keeps no first screen waiting. */
@Injectable({ providedIn: 'root' })
export class LazyJobMeter implements JobMeter {
  private readonly meter = untilLoaded(
    injectLazy(() => import('./job-fare-meter').then((m) => m.JobFareMeter)),
  );
  private loaded?: JobMeter;

  constructor() {
    this.use((meter) => (this.loaded = meter));
  }

  get isShowingTariffPicker(): boolean {
    return !!this.loaded?.isShowingTariffPicker;
  }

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

  private use(run: (meter: JobMeter) => void): void {
    void this.meter.then(run);
  }
}
