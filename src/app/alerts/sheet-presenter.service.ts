import { inject, Injectable, Type } from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
import { filter, merge, Observable } from 'rxjs';

import { dismissOn } from '../../ui/dismiss-on';
import { sheetOptions } from '../../ui/sheet-options';
import { firstValue } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';
import { ModalController } from './modal-controller';

/** Opens dialogs at the bottom of the screen. */
@Injectable({ providedIn: 'root' })
export class SheetPresenterService {
  private readonly modals = inject(ModalController);
  private readonly appState = inject(AppStateService);

  private readonly sheets = new Map<Type<unknown>, Promise<HTMLIonModalElement>>();

  /**
   * Opens a dialog that can wait: it makes room for a job offer, and ends as a shift begins or ends. Resolves when it is
   * on the screen. The inputs are those of the component, by their names. There is one of each kind: a second tap gets
   * the one that is open, or being made.
   */
  async present(component: Type<unknown>, inputs?: object): Promise<HTMLIonModalElement> {
    const open = this.sheets.get(component) ?? this.open(component, inputs);
    this.sheets.set(component, open);
    return open;
  }

  /** Opens a dialog that something waits for. It stays until that is answered, or until `end` comes. */
  async presentUntil(end: Observable<unknown>, options: ModalOptions): Promise<HTMLIonModalElement> {
    const sheet = await this.modals.create({ ...sheetOptions, ...options });
    const presented = sheet.present();
    dismissOn(end, sheet);
    await presented;
    return sheet;
  }

  private async open(component: Type<unknown>, inputs?: object): Promise<HTMLIonModalElement> {
    const { hasOffer, isOnJobOffer, isSignedOn, isLoggedOn } = this.appState;
    const wasSignedOn = isSignedOn.value;
    const forget = () => this.sheets.delete(component);
    try {
      const sheet = await this.modals.create({ component, componentProps: { ...inputs }, ...sheetOptions });
      if (await firstValue(hasOffer)) {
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
