import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';
import { from } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { Environment } from '../app/state/environment';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { isValidTicketNum } from './model/ticket-check';

/** For how many hours after its own a ticket is good. */
const hoursBack = 3;

/** Takes the number of the passenger's ticket, and checks it on the spot. */
@Component({
  selector: 'app-ticket-num-modal',
  imports: [ButtonFooterComponent, IonButton, TranslatePipe],
  template: `
    <h2 id="ticket-num-heading">{{ 'ticketNum.modalHeading' | translate }}</h2>
    <input
      #field
      inputmode="numeric"
      enterkeyhint="done"
      autocomplete="off"
      aria-labelledby="ticket-num-heading"
      (input)="ticketNum.set(field.value.trim())"
      (keydown.enter)="confirm()"
    />
    <button-footer>
      <ion-button expand="block" size="large" [disabled]="!isComplete()" (click)="confirm()">{{
        'common.ok' | translate
      }}</ion-button>
      <ion-button expand="block" color="secondary" (click)="dialog.dismiss()">{{
        'common.cancel' | translate
      }}</ion-button>
    </button-footer>
  `,
  styleUrl: '../ui/sheet.css',
  styles: `
    input {
      box-sizing: border-box;
      width: calc(100% - 2 * var(--app-space-4));
      min-height: var(--app-action);
      margin-inline: var(--app-space-4);
      padding: var(--app-space-2);
      border: 2px solid var(--app-outline);
      border-radius: var(--app-radius-m);
      background: var(--app-surface);
      color: var(--app-text);
      font: inherit;
      font-size: var(--app-text-xxl);
      font-variant-numeric: tabular-nums;
      font-weight: 700;
      text-align: center;
    }

    input:focus {
      border-color: var(--ion-color-primary);
      outline: 0;
    }
  `,
})
export class TicketNumModalComponent {
  private readonly alerts = inject(AlertPresenterService);
  protected readonly dialog = inject(IonModalToken);
  private readonly closed = from(this.dialog.onWillDismiss());

  protected readonly ticketNum = signal('');
  protected readonly isComplete = computed(() => /^[0-9]{3,}$/.test(this.ticketNum()));

  constructor() {
    inject(DestroyRef).onDestroy(() => window.top?.postMessage('onDidDismiss-fs-modal', '*'));
  }

  protected confirm(): void {
    if (!this.isComplete()) {
      return;
    }
    const scheme = { epoch: Environment.ticketEpoch, weights: Environment.ticketWeights };
    if (isValidTicketNum(this.ticketNum(), Date.now(), hoursBack, scheme)) {
      void this.dialog.dismiss(this.ticketNum(), 'confirm');
    } else {
      void this.alerts.show({ message: 'ticketNum.invalid', until: this.closed });
    }
  }
}
