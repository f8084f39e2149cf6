import { inject, Injectable } from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
// eslint-disable-next-line @typescript-eslint/no-restricted-imports -- this one place
import { ModalController as IonicModalController } from '@ionic/angular/modal-controller';
import { filter } from 'rxjs';

import { firstValue } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';

interface DialogOptions extends ModalOptions {
  /** It is the offer, or makes room for one by itself. */
  readonly isMadeAtOnce?: boolean;
}

/**
 * Opens dialogs. Comes with the first page that has one, where Ionic's own must be there from the launch on. A job may
 * move on by itself under an offer: what that asks the driver waits until the offer is answered.
 */
@Injectable({ providedIn: 'root' })
export class ModalController extends IonicModalController {
  private readonly hasOffer = inject(AppStateService).hasOffer;

  override async create({ isMadeAtOnce, ...options }: DialogOptions): Promise<HTMLIonModalElement> {
    if (!isMadeAtOnce) {
      await firstValue(this.hasOffer.pipe(filter((isOpen) => !isOpen)));
    }
    return super.create(options);
  }
}
