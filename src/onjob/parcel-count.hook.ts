import { inject, Injectable } from '@angular/core';

import { JobProgression } from '../jobs/model/job-record';
import { PaxCountModalController } from './pax-count-modal.controller';
import type { HookOutcome, ProgressionHook, ProgressionStep } from './progression-hook';

/** Has a courier count the parcels before leaving a stop. */
@Injectable({ providedIn: 'root' })
export class ParcelCountHook implements ProgressionHook {
  private readonly dialog = inject(PaxCountModalController);

  async pass({ job, state }: ProgressionStep): Promise<HookOutcome> {
    if (!job.isCourier || state < JobProgression.POB) {
      return {};
    }
    const stop = await this.dialog.present(job);
    return stop ? { stop: { ...stop, isCounted: true } } : 'stay';
  }
}
