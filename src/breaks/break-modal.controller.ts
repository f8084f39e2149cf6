import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { filter } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';

/** Opens the dialog that asks which kind of break the driver wants. */
@Injectable({ providedIn: 'root' })
export class BreakModalController {
  private readonly modals = inject(ModalController);
  private readonly isOnJobOffer = inject(AppStateService).isOnJobOffer;

  /** Resolves when it is on the screen. It makes room for a job offer. */
  async present(): Promise<void> {
    const { BreakModalComponent } = await import('./break-modal.component');
    const dialog = await this.modals.create({
      component: BreakModalComponent,
      breakpoints: [0, 1],
      initialBreakpoint: 1,
    });
    await dialog.present();
    const offer = this.isOnJobOffer.pipe(filter(Boolean)).subscribe(() => void dialog.dismiss());
    void dialog.onDidDismiss().then(() => offer.unsubscribe());
  }
}
