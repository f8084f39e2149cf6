import { inject, Injectable } from '@angular/core';
import { filter, map, Observable, take } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from './model/active-job';

/** Tells whoever has waited whether the job still stands where it stood. */
@Injectable({ providedIn: 'root' })
export class JobStageService {
  private readonly deviceStore = inject(DeviceStoreService);

  /** Whether the record's job is still the driver's, at the same stop and as far with it. */
  isCurrent(record: ActiveJob): boolean {
    const job = this.deviceStore.activeJob.value;
    return (
      !!job &&
      this.deviceStore.isActiveJob(record) &&
      job.currentStop?.key === record.currentStop?.key &&
      job.jobProgression === record.jobProgression
    );
  }

  /** Emits once when it no longer does: whatever the driver was asked about it is then out of date. */
  whenLeft(record: ActiveJob): Observable<void> {
    return this.deviceStore.activeJob.pipe(
      filter(() => !this.isCurrent(record)),
      take(1),
      map(() => undefined),
    );
  }
}
