/*
 * Loads the home time dialog, and the picker with it, only when it is asked for, and has it shown
 * as a sheet.
 */
import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';

/** Opens the dialog that asks for the home time. */
@Injectable({ providedIn: 'root' })
export class HomeTimeModalController {
  private readonly sheets = inject(SheetPresenterService);

  async present(): Promise<void> {
    const { HomeTimeModalComponent } = await import('./home-time-modal.component');
    await this.sheets.present(HomeTimeModalComponent);
  }
}
