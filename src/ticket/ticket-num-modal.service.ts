import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';

/** Opens the dialog that asks for the number of a ticket. */
@Injectable({ providedIn: 'root' })
export class TicketNumModalService {
  private readonly sheets = inject(SheetPresenterService);

  /** Gives a valid number, or null when the driver has none or `until` has come. */
  async present(until: Observable<unknown>): Promise<string | null> {
    const { TicketNumModalComponent } = await import('./ticket-num-modal.component');
    const dialog = await this.sheets.presentUntil(until, {
      component: TicketNumModalComponent,
      backdropDismiss: false,
    });
    dialog.querySelector('input')?.focus();
    const { data } = await dialog.onDidDismiss<string>();
    return data ?? null;
  }
}
