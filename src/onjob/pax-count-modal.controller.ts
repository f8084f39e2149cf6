import { inject, Injectable } from '@angular/core';

import { ModalController } from '../app/alerts/modal-controller';
import { JobStageService } from '../jobs/job-stage.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { dismissOn } from '../ui/dismiss-on';
import { sheetOptions } from '../ui/sheet-options';
import { getOccupancy, getUpdatedCountsFromOccupancy, ParcelCounts } from './model/parcel-counts';

/** Opens the dialog in which a courier counts the parcels of the current stop. */
@Injectable({ providedIn: 'root' })
export class PaxCountModalController {
  private readonly modals = inject(ModalController);
  private readonly stage = inject(JobStageService);

  /** Gives null unless the driver confirms the counts. */
  async present(job: ActiveJob): Promise<ParcelCounts | null> {
    const { currentStop } = job;
    if (!currentStop) {
      return null;
    }
    const occupancy = getOccupancy(job);
    const { PaxCountModalComponent } = await import('./pax-count-modal.component');
    const dialog = await this.modals.create({
      component: PaxCountModalComponent,
      componentProps: {
        stopOrder: currentStop.order,
        occupancy,
        ...getUpdatedCountsFromOccupancy(currentStop, occupancy),
      },
      ...sheetOptions,
    });
    await dialog.present();
    dismissOn(this.stage.whenLeft(job), dialog);
    const { data } = await dialog.onDidDismiss<ParcelCounts>();
    return data ? getUpdatedCountsFromOccupancy({ ...currentStop, ...data }, occupancy) : null;
  }
}
