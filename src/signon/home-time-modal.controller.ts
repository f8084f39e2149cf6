import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';

/** Opens the dialog that asks for the home time. */
@Injectable({ providedIn: 'root' })
export class HomeTimeModalController {
  private readonly modals = inject(ModalController);

  async present(): Promise<void> {
    const { HomeTimeModalComponent } = await import('./home-time-modal.component');
    const dialog = await this.modals.create({
      component: HomeTimeModalComponent,
      breakpoints: [0, 1],
      initialBreakpoint: 1,
    });
    await dialog.present();
  }
}
