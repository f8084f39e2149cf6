import { inject, Injectable, Type } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { filter, merge } from 'rxjs';

import { dismissOn } from '../../ui/dismiss-on';
import { sheetOptions } from '../../ui/sheet-options';
import { AppStateService } from '../state/app-state.service';

/** Opens the dialogs of a shift that can wait: they make room for a job offer, and end with the shift. */
@Injectable({ providedIn: 'root' })
export class SheetPresenterService {
  private readonly modals = inject(ModalController);
  private readonly appState = inject(AppStateService);

  /** Resolves when the sheet is on the screen. */
  async present(component: Type<unknown>): Promise<void> {
    const sheet = await this.modals.create({ component, ...sheetOptions });
    await sheet.present();
    const { isOnJobOffer, isSignedOn } = this.appState;
    dismissOn(merge(isOnJobOffer.pipe(filter(Boolean)), isSignedOn.pipe(filter((isOn) => !isOn))), sheet);
  }
}
