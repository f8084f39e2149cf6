import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { HandledError, UnhandledError } from '../backoffice/errors';
import { JobUpdateService } from '../jobs/job-update.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { firstValue } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';

/** Asks for thumbs up or down for the passenger of the last job. */
@Component({
  selector: 'app-rate-passenger-modal',
  imports: [ButtonFooterComponent, IonButton, SvgIconComponent, TranslatePipe],
  template: `
    <h2>{{ 'home.ratePassenger.description' | translate }}</h2>
    <div>
      <ion-button
        color="success"
        [attr.aria-label]="'home.ratePassenger.good' | translate"
        (click)="submitRating(true)"
        ><svg-icon slot="icon-only" name="thumbs-up" [customSize]="44"
      /></ion-button>
      <ion-button
        color="danger"
        [attr.aria-label]="'home.ratePassenger.bad' | translate"
        (click)="submitRating(false)"
        ><svg-icon slot="icon-only" name="thumbs-down" [customSize]="44"
      /></ion-button>
    </div>
    <button-footer>
      <ion-button expand="block" color="secondary" (click)="onDismiss()">{{
        'home.ratePassenger.skip' | translate
      }}</ion-button>
    </button-footer>
  `,
  styleUrl: '../ui/sheet.css',
  styles: `
    div {
      display: flex;
      gap: var(--app-space-6);
      justify-content: center;
    }

    div > ion-button {
      --border-radius: 50%;
      width: 96px;
      height: 96px;
    }
  `,
})
export class RatePassengerModalComponent {
  readonly jobNo = input<number>();

  private readonly jobUpdates = inject(JobUpdateService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly dialog = inject(IonModalToken);

  protected async submitRating(isThumbsUp: boolean): Promise<void> {
    try {
      await this.alerts.whileLoading('home.ratePassenger.loadingMessage', () =>
        this.jobUpdates.sendPassengerRating(this.jobNo(), isThumbsUp),
      );
    } catch (error) {
      const { translatableMessage } = error as HandledError | UnhandledError;
      await this.alerts.show({ message: { text: await firstValue(translatableMessage) } });
      return;
    }
    this.onDismiss();
  }

  protected onDismiss(): void {
    void this.dialog.dismiss();
  }
}
