import { inject, Injectable } from '@angular/core';

import { SheetPresenterService } from '../alerts/sheet-presenter.service';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { NpsSurveyModalComponent } from './nps-survey-modal.component';
import { NpsSurveyService } from './nps-survey.service';

/** Opens the survey. */
@Injectable({ providedIn: 'root' })
export class NpsSurveyModalService {
  private readonly sheets = inject(SheetPresenterService);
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
    const dialog = await this.sheets.presentUntil(this.appState.newWork, {
      component: NpsSurveyModalComponent,
    });
    await dialog.onDidDismiss();
    this.deviceStore.setNextNpsSurveyTime(this.survey.genNextDisplaySurveyTime());
  }
}
