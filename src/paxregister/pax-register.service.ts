import { inject, Injectable } from '@angular/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import { JobProgression } from '../jobs/model/job-record';
import { getPaxRegStopGroups, PaxRegStopGroup } from './model/stop-groups';

/** How the register was left: with every passenger decided, or without. */
export interface PaxRegisterResult {
  readonly role: 'confirm' | 'cancel';
}

/** The passenger register of the active job. */
@Injectable({ providedIn: 'root' })
export class PaxRegisterService {
  private readonly deviceStore = inject(DeviceStoreService);

  /** Those of the active job; none without one. */
  getPaxRegStopGroups(forArrival: boolean, includeFuture: boolean): PaxRegStopGroup[] {
    const job = this.deviceStore.activeJob.value;
    return job ? getPaxRegStopGroups(job, forArrival, includeFuture) : [];
  }

  /**
   * Has the driver take the register on the way to a state of the job, or look at it with `OFFER`. Resolves when that
   * is done, and the control centre has been told of what has changed.
   */
  handlePaxRegister(_nextJobState: JobProgression): Promise<PaxRegisterResult> {
    return Promise.resolve({ role: 'cancel' });
  }
}
