import { inject, Injectable, Type } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { filter } from 'rxjs';

import { AppStateService } from '../state/app-state.service';

/** Opens dialogs that rise from the bottom and can wait: they make room for a job offer. */
@Injectable({ providedIn: 'root' })
export class SheetPresenterService {
  private readonly modals = inject(ModalController);
  private readonly isOnJobOffer = inject(AppStateService).isOnJobOffer;

  /** Resolves when the sheet is on the screen. */
  async present(component: Type<unknown>): Promise<void> {
    const sheet = await this.modals.create({ component, breakpoints: [0, 1], initialBreakpoint: 1 });
    await sheet.present();
    const offer = this.isOnJobOffer.pipe(filter(Boolean)).subscribe(() => void sheet.dismiss());
    void sheet.onDidDismiss().then(() => offer.unsubscribe());
  }
}
