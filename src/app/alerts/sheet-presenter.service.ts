import { inject, Injectable, Type } from '@angular/core';
import { filter, firstValueFrom, merge } from 'rxjs';

import { dismissOn } from '../../ui/dismiss-on';
import { sheetOptions } from '../../ui/sheet-options';
import { AppStateService } from '../state/app-state.service';
import { ModalController } from './modal-controller';

/** Opens the dialogs that can wait: they make room for a job offer, and end as a shift begins or ends. */
@Injectable({ providedIn: 'root' })
export class SheetPresenterService {
  private readonly modals = inject(ModalController);
  private readonly appState = inject(AppStateService);

  private readonly sheets = new Map<Type<unknown>, Promise<HTMLIonModalElement>>();

  /**
   * Resolves when the sheet is on the screen. The inputs are those of the component, by their names. There is one of
   * each kind: a second tap gets the one that is open, or being made.
   */
  async present(component: Type<unknown>, inputs?: object): Promise<HTMLIonModalElement> {
    const open = this.sheets.get(component) ?? this.open(component, inputs);
    this.sheets.set(component, open);
    return open;
  }

  private async open(component: Type<unknown>, inputs?: object): Promise<HTMLIonModalElement> {
    const { hasOffer, isOnJobOffer, isSignedOn, isLoggedOn } = this.appState;
    const wasSignedOn = isSignedOn.value;
    const forget = () => this.sheets.delete(component);
    try {
      const sheet = await this.modals.create({ component, componentProps: { ...inputs }, ...sheetOptions });
      if (await firstValueFrom(hasOffer)) {
        sheet.remove();
        forget();
        return sheet;
      }
      void sheet.onWillDismiss().then(forget);
      await sheet.present();
      const ends = merge(
        isOnJobOffer.pipe(filter(Boolean)),
        isSignedOn.pipe(filter((isOn) => isOn !== wasSignedOn)),
        isLoggedOn.pipe(filter((isOn) => !isOn)),
      );
      dismissOn(ends, sheet);
      return sheet;
    } catch (error) {
      forget();
      throw error;
    }
  }
}
