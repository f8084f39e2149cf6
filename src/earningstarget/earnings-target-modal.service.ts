import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';

/** Opens the dialog in which the driver sets the earnings target. */
@Injectable({ providedIn: 'root' })
export class EarningsTargetModalService {
  private readonly sheets = inject(SheetPresenterService);

  async present(): Promise<void> {
    const { EarningsTargetModalComponent } = await import('./earnings-target-modal.component');
    const sheet = await this.sheets.present(EarningsTargetModalComponent);
    // Neither a tap beside it nor a finger that slips loses what the driver has entered.
    sheet.canDismiss = (_, role) => Promise.resolve(role !== 'backdrop' && role !== 'gesture');
  }
}
