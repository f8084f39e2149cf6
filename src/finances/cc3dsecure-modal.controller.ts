import { inject, Injectable } from '@angular/core';

import { ModalController } from '../app/alerts/modal-controller';

/** Opens the bank's page over the payment. */
@Injectable({ providedIn: 'root' })
export class CC3DSecureModalController {
  private readonly modals = inject(ModalController);
  private modal?: HTMLIonModalElement;
  private isWanted = false;

  /** Resolves when the dialog is gone. */
  async present(): Promise<void> {
    this.isWanted = true;
    const { CC3DSecureModalComponent } = await import('./cc3dsecure-modal.component');
    const modal = await this.modals.create({ component: CC3DSecureModalComponent, backdropDismiss: false });
    // It may be too late by now.
    if (!this.isWanted) {
      return;
    }
    this.modal = modal;
    const closed = modal.onDidDismiss();
    await modal.present();
    if (!this.isWanted) {
      await modal.dismiss();
    }
    await closed;
  }

  async dismiss(): Promise<void> {
    this.isWanted = false;
    await this.modal?.dismiss();
    this.modal = undefined;
  }
}
