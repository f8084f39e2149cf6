import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { ModalController } from '../app/alerts/modal-controller';
import { dismissOn } from '../ui/dismiss-on';
import { sheetOptions } from '../ui/sheet-options';

/** Opens the dialog that asks for the number of a ticket. */
@Injectable({ providedIn: 'root' })
export class TicketNumModalService {
  private readonly modals = inject(ModalController);

  /** Gives a valid number, or null when the driver has none or `until` has come. */
  async present(until: Observable<unknown>): Promise<string | null> {
    const { TicketNumModalComponent } = await import('./ticket-num-modal.component');
    const dialog = await this.modals.create({
      component: TicketNumModalComponent,
      ...sheetOptions,
      backdropDismiss: false,
    });
    await dialog.present();
    dismissOn(until, dialog);
    dialog.querySelector('input')?.focus();
    const { data } = await dialog.onDidDismiss<string>();
    return data ?? null;
  }
}
