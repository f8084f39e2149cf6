import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';

/** Opens the dialog that asks which kind of break the driver wants. */
@Injectable({ providedIn: 'root' })
export class BreakModalController {
  private readonly sheets = inject(SheetPresenterService);

  async present(): Promise<void> {
    const { BreakModalComponent } = await import('./break-modal.component');
    await this.sheets.present(BreakModalComponent);
  }
}
