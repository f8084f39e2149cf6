import { inject, Injectable } from '@angular/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import { FareMeterService } from '../faremeter/fare-meter.service';
import { FareMeterRunState } from '../faremeter/model/fare-meter-reading';
import type { ActiveJob } from '../jobs/model/active-job';
import type { Charge } from '../jobs/model/charge';

/** Stops the fare meter for the payment, and lets it go on if the driver comes back from there. */
@Injectable({ providedIn: 'root' })
export class MeterPauseService {
  private readonly meter = inject(FareMeterService);
  private readonly deviceStore = inject(DeviceStoreService);

  get isMeterRunning(): boolean {
    return this.meter.runState === FareMeterRunState.RUNNING;
  }

  /** The fare goes into the charges that are stored with the job, or a restart of the app would lose it. */
  pause(job: ActiveJob): void {
    if (this.isMeterRunning) {
      this.meter.onStop();
      const metered = job.copy();
      this.meter.retrieveFare(metered);
      this.deviceStore.updateActiveJob(job, { charges: metered.charges });
    }
  }

  resume(): void {
    const job = this.deviceStore.activeJob.value;
    const hasFare = job?.charges?.some(({ originalChargeBasis }) => originalChargeBasis !== undefined);
    if (job && (hasFare || this.meter.runState === FareMeterRunState.STOPPED)) {
      this.deviceStore.updateActiveJob(job, { charges: job.charges?.map(withoutFare) });
      this.meter.onStart();
    }
  }
}

/** The meter has made a flat rate of it. */
function withoutFare({ originalChargeBasis, ...charge }: Charge): Charge {
  return originalChargeBasis === undefined ? charge : { ...charge, chargeBasis: originalChargeBasis };
}
