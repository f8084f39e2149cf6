/*
 * Shows one of three faces of the earnings card: progress towards a target, yesterday's earnings,
 * or a picture when there is neither. The presence of a target status decides, and it also picks
 * the advice and the buttons. The card itself is only read here; the buttons act on the target
 * through services.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { isCurrencySymbol } from '../../backoffice/currency';
import { EarningsTargetModalService } from '../../earningstarget/earnings-target-modal.service';
import { EarningsTargetService } from '../../earningstarget/earnings-target.service';
import { formatMoney } from '../../jobs/model/money';
import { appLocale } from '../../ui/app-locale';
import { EarningsCard, EarningsTargetStatus } from './info-card';

/** What the driver has earned, and the way to a target for more. */
@Component({
  selector: 'app-earnings-card',
  imports: [IonButton, TranslatePipe],
  template: `
    @let status = card().targetStatus;
    @let advice = 'home.cards.earnings.right.' + (status ?? 'std') | translate;
    <div class="facts">
      @if (status) {
        <p>
          <span>{{ ('home.cards.earnings.left.target' | translate)[0] }}</span>
          <strong class="figure">{{ progress() }}</strong>
          <span>{{ 'home.cards.earnings.left.currentProgress' | translate }}</span>
        </p>
      } @else if (card().earnings > 0) {
        <p>
          <strong class="figure">{{ amount() }}</strong>
          <span>{{ ('home.cards.earnings.left.std' | translate)[0] }}</span>
        </p>
      } @else {
        <img class="picture" src="assets/winner_cup.svg" alt="" />
      }
      <p>
        <strong>{{ advice[0] }}</strong> {{ advice[1] }}
      </p>
    </div>
    <div class="actions">
      @if (status) {
        <ion-button fill="clear" color="danger" (click)="targets.clearTarget()">{{
          'home.cards.earnings.button.clearTarget' | translate
        }}</ion-button>
      }
      <ion-button expand="block" color="secondary" (click)="dialog.present()">{{
        (isUnderWay() ? 'home.cards.earnings.button.updateTarget' : 'home.cards.earnings.button.setTarget')
          | translate
      }}</ion-button>
    </div>
  `,
  styleUrl: './card.css',
  styles: `
    .actions {
      display: flex;
      gap: var(--app-space-2);
    }

    .actions > ion-button {
      flex: 1 1 0;
      min-width: 0;
    }

    /* Two side by side. */
    .actions > :not(:only-child) {
      --padding-start: var(--app-space-2);
      --padding-end: var(--app-space-2);
      font-size: var(--app-text-s);
    }
  `,
})
export class EarningsCardComponent {
  /**
   * Clearing the target changes nothing in this component. DriverInfoCardsService listens to the
   * target, and a new card comes in through the input when it emits. The same holds for a target
   * set in the dialog.
   */
  protected readonly targets = inject(EarningsTargetService);
  protected readonly dialog = inject(EarningsTargetModalService);

  /**
   * Required, so it has no value while the class is being constructed; the computed signals read
   * it later, when the template asks for them.
   */
  readonly card = input.required<EarningsCard>();

  /**
   * Chooses the wording of the main button. A target that is set or in progress can be updated;
   * one that is met or missed, or none at all, leads to setting a new one.
   */
  protected readonly isUnderWay = computed(() =>
    [EarningsTargetStatus.TARGET_SET, EarningsTargetStatus.IN_PROGRESS].some(
      (status) => status === this.card().targetStatus,
    ),
  );
  /**
   * Turns the share into a whole percentage: 0.456 reads as 46 percent, and 1.2 as 120 percent,
   * since nothing caps it. Without a target it is undefined, but the template then shows another
   * face.
   */
  protected readonly progress = computed(() =>
    this.card().currentProgress?.toLocaleString(appLocale, { style: 'percent' }),
  );
  /**
   * The symbol is free text from the fleet. The check narrows it to the symbols the app knows, and
   * any other is left out instead of being passed on. The template shows this amount only without
   * a target and above zero.
   */
  protected readonly amount = computed(() => {
    const { earnings, currencySymbol } = this.card();
    return formatMoney(earnings, isCurrencySymbol(currencySymbol) ? currencySymbol : '');
  });
}
