import { inject, Injectable } from '@angular/core';

import { ModalController } from '../app/alerts/modal-controller';
import { AppStateService } from '../app/state/app-state.service';
import { dismissOn } from '../ui/dismiss-on';
import { DocumentImageModalComponent } from './document-image-modal.component';
import type { DocumentFile } from './model/driver-document';

/** Shows a page of a document as large as the screen. */
@Injectable({ providedIn: 'root' })
export class DocImageController {
  private readonly modals = inject(ModalController);
  private readonly newWork = inject(AppStateService).newWork;

  /** Resolves when it is on the screen. */
  async present(file: DocumentFile): Promise<void> {
    const modal = await this.modals.create({
      component: DocumentImageModalComponent,
      componentProps: { file },
      backdropDismiss: false,
    });
    await modal.present();
    dismissOn(this.newWork, modal);
  }
}
