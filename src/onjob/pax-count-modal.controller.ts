import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';
import { JobStageService } from '../jobs/job-stage.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { getOccupancy, getUpdatedCountsFromOccupancy, ParcelCounts } from './model/parcel-counts';

/** Opens the dialog in which a courier counts the parcels of the current stop. */
@Injectable({ providedIn: 'root' })
export class PaxCountModalController {
  private readonly sheets = inject(SheetPresenterService);
  private readonly stage = inject(JobStageService);

  /** Gives null unless the driver confirms the counts. */
  async present(job: ActiveJob): Promise<ParcelCounts | null> {
    const { currentStop } = job;
    if (!currentStop) {
      return null;
    }
    const occupancy = getOccupancy(job);
    const { PaxCountModalComponent } = await import('./pax-count-modal.component');
    const dialog = await this.sheets.presentUntil(this.stage.whenLeft(job), {
      component: PaxCountModalComponent,
      componentProps: {
        stopOrder: currentStop.order,
        occupancy,
        ...getUpdatedCountsFromOccupancy(currentStop, occupancy),
      },
    });
    const { data } = await dialog.onDidDismiss<ParcelCounts>();
    return data ? getUpdatedCountsFromOccupancy({ ...currentStop, ...data }, occupancy) : null;
  }
}
