/*
 * Loads the dialog for deleting an account when it is asked for, and shows it as a sheet.
 */
import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';

/** Opens the dialog in which drivers delete their account. */
@Injectable({ providedIn: 'root' })
export class DeleteAccountModalController {
  private readonly sheets = inject(SheetPresenterService);

  async present(): Promise<void> {
    // Importing here defers loading the component until it is first opened.
    const { DeleteAccountModalComponent } = await import('./delete-account-modal.component');
    await this.sheets.present(DeleteAccountModalComponent);
  }
}
