import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';
import type { PlannedJob, ShownParts } from './model/planned-job';

interface JobDialogInputs {
  readonly job: PlannedJob;
  readonly shown: ShownParts;
  readonly title?: string;
  readonly canConfirm?: boolean;
}

/** Opens the dialog that shows one job in detail. */
@Injectable({ providedIn: 'root' })
export class UpcomingJobModalService {
  private readonly sheets = inject(SheetPresenterService);

  /** Whether the driver has confirmed, once the dialog is closed. */
  async present(inputs: JobDialogInputs): Promise<boolean> {
    const { UpcomingJobModalComponent } = await import('./upcoming-job-modal.component');
    const sheet = await this.sheets.present(UpcomingJobModalComponent, inputs);
    return (await sheet.onWillDismiss()).role === 'confirm';
  }
}
