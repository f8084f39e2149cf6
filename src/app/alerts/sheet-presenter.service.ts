import { inject, Injectable, Type } from '@angular/core';
import { filter, merge } from 'rxjs';

import { dismissOn } from '../../ui/dismiss-on';
import { sheetOptions } from '../../ui/sheet-options';
import { AppStateService } from '../state/app-state.service';
import { ModalController } from './modal-controller';

/** Opens the dialogs that can wait: they make room for a job offer, and end as a shift begins or ends. */
@Injectable({ providedIn: 'root' })
export class SheetPresenterService {
  private readonly modals = inject(ModalController);
  private readonly appState = inject(AppStateService);

  /** Resolves when the sheet is on the screen. The inputs are those of the component, by their names. */
  async present(component: Type<unknown>, inputs?: object): Promise<HTMLIonModalElement> {
    const { isOnJobOffer, isSignedOn, isLoggedOn } = this.appState;
    const wasSignedOn = isSignedOn.value;
    const sheet = await this.modals.create({ component, componentProps: { ...inputs }, ...sheetOptions });
    await sheet.present();
    const ends = merge(
      isOnJobOffer.pipe(filter(Boolean)),
      isSignedOn.pipe(filter((isOn) => isOn !== wasSignedOn)),
      isLoggedOn.pipe(filter((isOn) => !isOn)),
    );
    dismissOn(ends, sheet);
    return sheet;
  }
}
