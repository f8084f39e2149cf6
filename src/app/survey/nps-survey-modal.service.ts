import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { dismissOn } from '../../ui/dismiss-on';
import { sheetOptions } from '../../ui/sheet-options';
import { ModalController } from '../alerts/modal-controller';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { NpsSurveyModalComponent } from './nps-survey-modal.component';
import { NpsSurveyService } from './nps-survey.service';

/** Opens the survey. */
@Injectable({ providedIn: 'root' })
export class NpsSurveyModalService {
  private readonly modals = inject(ModalController);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly survey = inject(NpsSurveyService);

  private shown?: Promise<void>;

  /** Resolves when the survey is closed, whether answered or not. A driver at work is not asked. */
  present(): Promise<void> {
    return (this.shown ??= this.show().finally(() => (this.shown = undefined)));
  }

  private async show(): Promise<void> {
    if (this.deviceStore.activeJob.value || this.appState.isOnJobOffer.value) {
      return;
    }
    const dialog = await this.modals.create({
      component: NpsSurveyModalComponent,
      ...sheetOptions,
    });
    await dialog.present();
    dismissOn(this.appState.isOnJobOffer.pipe(filter(Boolean)), dialog);
    await dialog.onDidDismiss();
    this.deviceStore.setNextNpsSurveyTime(this.survey.genNextDisplaySurveyTime());
  }
}
