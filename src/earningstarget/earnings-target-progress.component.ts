/*
 * Shows earnings against the target, as amounts and as a bar, with the date by which it is due.
 * The target comes in as an input and is not altered here: one button opens the dialog for a new
 * or changed target, the other has the target service clear it. Amounts are in pence until
 * toCurrency prepares them for display.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';

import { formatMoney } from '../jobs/model/money';
import { EarningsTargetModalService } from './earnings-target-modal.service';
import { EarningsTargetService } from './earnings-target.service';
import { EarningsTarget, targetTimeLeft } from './model/earnings-target';

/** How far the driver has got towards the earnings target. */
@Component({
  selector: 'app-earnings-target-progress',
  imports: [IonButton, IonProgressBar, TranslatePipe],
  template: `
    <h2>{{ 'home.cards.earnings.target.title' | translate }}</h2>
    <p>
      <strong>{{ toCurrency(earningsTarget().earnings) }}</strong> /
      {{ toCurrency(earningsTarget().targetAmount) }}
      <span [class.elapsed]="isTargetDateElapsed()"
        >{{ 'home.cards.earnings.target.by' | translate }}&nbsp;{{ targetDate() }}</span
      >
    </p>
    <ion-progress-bar
      [value]="progress()"
      [attr.aria-label]="'home.cards.earnings.target.title' | translate"
    />
    <div>
      <ion-button fill="clear" (click)="dialog.present()">{{
        (isTargetDateElapsed()
          ? 'home.cards.earnings.button.setNewTarget'
          : 'home.cards.earnings.button.updateTargetLow'
        ) | translate
      }}</ion-button>
      <ion-button fill="clear" color="danger" (click)="targets.clearTarget()">{{
        'home.cards.earnings.button.clearTarget' | translate
      }}</ion-button>
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--app-space-4) var(--app-space-4) 0;
    }

    h2 {
      margin: 0;
      color: var(--app-muted);
      font-size: var(--app-text-s);
      font-weight: 600;
    }

    p {
      margin: 0;
    }

    strong {
      font-size: var(--app-text-l);
    }

    span {
      color: var(--app-muted);
      font-size: var(--app-text-s);
      white-space: nowrap;
    }

    .elapsed {
      color: var(--ion-color-danger);
      font-weight: 700;
    }

    ion-progress-bar {
      --background: var(--app-line);
      height: 8px;
      margin-block: var(--app-space-2);
      border-radius: 4px;
    }

    div {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      margin-inline: calc(-1 * var(--app-space-3));
    }

    ion-button {
      min-height: var(--app-touch);
      margin: 0;
    }
  `,
})
export class EarningsTargetProgressComponent {
  protected readonly targets = inject(EarningsTargetService);
  protected readonly dialog = inject(EarningsTargetModalService);
  private readonly translate = inject(TranslateService);

  /**
   * Handed to formatMoney unchanged, for the earnings and the target alike.
   */
  readonly currencyUnits = input.required<string>();
  readonly earningsTarget = input.required<EarningsTarget>();

  /**
   * A share rather than a percentage, as the bar runs from 0 to 1: 4500 of 15000 pence gives 0.3.
   * Earnings beyond the target give more than 1, which the bar draws as full. The dialog refuses
   * amounts under 1, so a target set there never divides by zero.
   */
  protected readonly progress = computed(() => {
    const { earnings, targetAmount } = this.earningsTarget();
    return earnings / targetAmount;
  });
  /**
   * The pattern for the date is itself a translation, so each language can order day and time its
   * own way. instant does not wait for translations to load.
   */
  protected readonly targetDate = computed(() =>
    dayjs(this.earningsTarget().targetDate).format(
      this.translate.instant('home.cards.earnings.target.dateFormat') as string,
    ),
  );

  /**
   * A method and not a computed signal, because the answer changes with the clock while the target
   * stays the same; a computed one would keep its old result. It is asked again whenever the
   * template is checked. Exactly 0 left counts as elapsed, which fits the dialog, where a date is
   * taken over only with more than 0 left.
   */
  protected isTargetDateElapsed(): boolean {
    return targetTimeLeft(this.earningsTarget()) <= 0;
  }

  /**
   * Goes from pence to the main unit, 1250 to 12.5, before formatting.
   */
  protected toCurrency(pence: number): string {
    return formatMoney(pence / 100, this.currencyUnits());
  }
}
