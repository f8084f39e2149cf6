/*
 * Loads the modal's component through a dynamic import when it is asked for, and passes its class
 * to the sheet presenter; a failed load rejects `present`.
 */
import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';

/** Opens the notes over the page of the job. */
@Injectable({ providedIn: 'root' })
export class DriverNotesModalService {
  private readonly sheets = inject(SheetPresenterService);

  async present(): Promise<void> {
    const { DriverNotesModalComponent } = await import('./driver-notes-modal.component');
    await this.sheets.present(DriverNotesModalComponent);
  }
}
