import { inject, Injectable, Type } from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
import { filter, merge, Observable, ReplaySubject } from 'rxjs';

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

  /** Opens a dialog that stays until the driver closes it or `end` comes. Resolves when it is on the screen. */
  async presentUntil(end: Observable<unknown>, options: ModalOptions): Promise<HTMLIonModalElement> {
    // It may come while the dialog still waits for an offer to be answered.
    const ends = new ReplaySubject<unknown>(1);
    const watching = end.subscribe(ends);
    const sheet = await this.modals.create({ ...sheetOptions, ...options });
    void sheet.onDidDismiss().then(() => watching.unsubscribe());
    const presented = sheet.present();
    dismissOn(ends, sheet);
    await presented;
    return sheet;
  }

  private async open(component: Type<unknown>, inputs?: object): Promise<HTMLIonModalElement> {
    const { hasOffer, newWork, isSignedOn, isLoggedOn } = this.appState;
    const wasSignedOn = isSignedOn.value;
    const forget = () => this.sheets.delete(component);
    try {
      const sheet = await this.modals.create({
        component,
        componentProps: { ...inputs },
        isMadeAtOnce: true,
        ...sheetOptions,
      });
      if (await firstValue(hasOffer)) {
        sheet.remove();
        forget();
        return sheet;
      }
      void sheet.onWillDismiss().then(forget);
      // Not when it has moved in: behind another app it never does.
      const presented = sheet.present();
      const ends = merge(
        newWork,
        isSignedOn.pipe(filter((isOn) => isOn !== wasSignedOn)),
        isLoggedOn.pipe(filter((isOn) => !isOn)),
      );
      dismissOn(ends, sheet);
      await presented;
      return sheet;
    } catch (error) {
      forget();
      throw error;
    }
  }
}
