import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';

import { ButtonFooterComponent } from '../../ui/button-footer.component';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import { NpsSurveyService } from './nps-survey.service';

/** Asks how likely the driver is to recommend the app. */
@Component({
  selector: 'app-nps-survey-modal',
  imports: [ButtonFooterComponent, IonButton, SvgIconComponent, TranslatePipe],
  templateUrl: './nps-survey-modal.component.html',
  styleUrls: ['../../ui/long-sheet.css', './nps-survey-modal.component.css'],
})
export class NpsSurveyModalComponent {
  private readonly survey = inject(NpsSurveyService);
  private readonly dialog = inject(IonModalToken);

  protected readonly npsRatings = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10];
  /** The chosen rating. */
  protected readonly npsScore = signal<number | undefined>(undefined);

  protected onSubmit(): void {
    const score = this.npsScore();
    if (score !== undefined) {
      this.survey.sendEvent(score);
    }
    this.onDismiss();
  }

  protected onDismiss(): void {
    void this.dialog.dismiss();
  }
}
