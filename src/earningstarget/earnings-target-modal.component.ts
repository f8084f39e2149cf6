/*
 * A form for an amount and a date, which become the earnings target. It opens with a default date
 * and no amount, and the present target is filled in once it has been read. On confirming, the
 * amount is turned into pence and the wall-clock text into a Date for the target service; the
 * dialog closes when that has succeeded.
 */
import { Component, inject } from '@angular/core';
import {
  AbstractControl,
  FormControl,
  FormGroup,
  ReactiveFormsModule,
  ValidationErrors,
  Validators,
} from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';

import { FormPageBase } from '../app/forms/form-page-base';
import { AppStateService } from '../app/state/app-state.service';
import { currencySymbol } from '../jobs/model/money';
import { LoggingService } from '../logging/logging.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { InputFieldComponent } from '../ui/input-field.component';
import { firstValue } from '../ui/streams';
import { EarningsTargetService } from './earnings-target.service';
import { targetTimeLeft } from './model/earnings-target';

/** How the phone's picker writes a time: by the clock on the wall. */
const localTime = 'YYYY-MM-DDTHH:mm';

/** Takes what the driver wants to earn, and by when. */
@Component({
  selector: 'app-earnings-target-modal',
  imports: [ButtonFooterComponent, InputFieldComponent, IonButton, ReactiveFormsModule, TranslatePipe],
  template: `
    <h2>{{ 'home.cards.earnings.target.title' | translate }}</h2>
    <form [formGroup]="form" (ngSubmit)="confirm()">
      <input-field
        type="datetime-local"
        controlName="earningsTargetDate"
        [min]="earliest"
        [placeholder]="'home.cards.earnings.target.date' | translate"
      />
      <input-field
        type="number"
        controlName="earningsTargetAmount"
        [placeholder]="('home.cards.earnings.target.amount' | translate) + ' (' + symbol + ')'"
      />
      <button-footer>
        <ion-button type="submit" expand="block" size="large" [disabled]="!isFormValid()">{{
          'common.ok' | translate
        }}</ion-button>
        <ion-button type="button" expand="block" color="secondary" (click)="dialog.dismiss()">{{
          'common.cancel' | translate
        }}</ion-button>
      </button-footer>
    </form>
  `,
  styleUrl: '../ui/sheet.css',
  styles: `
    input-field {
      margin-inline: var(--app-space-4);
      text-align: start;
    }
  `,
})
export class EarningsTargetModalComponent extends FormPageBase {
  protected override readonly logger = inject(LoggingService).getLogger('EarningsTargetModalComponent');
  private readonly targets = inject(EarningsTargetService);
  protected readonly dialog = inject(IonModalToken);

  /** The fleet tells its country as the shift begins. */
  protected readonly symbol = currencySymbol(
    (inject(AppStateService).driverConfig.value ?? { countryCode: 'GBR' }).countryCode,
  );
  /**
   * Midnight at the start of today, so the picker rules out earlier days; the time within today is
   * left to isAhead.
   */
  protected readonly earliest = dayjs().format('YYYY-MM-DDT00:00');

  /**
   * The date starts 12 hours ahead: opened at 21:30, it proposes 09:30 the next day. The amount is
   * in the currency's main unit here, so the least is 1, not 1 penny.
   */
  readonly form = new FormGroup({
    earningsTargetDate: new FormControl(dayjs().add(12, 'hour').format(localTime), {
      nonNullable: true,
      validators: [Validators.required, isAhead],
    }),
    earningsTargetAmount: new FormControl<string | number | null>(null, [
      Validators.required,
      Validators.min(1),
    ]),
  });

  constructor() {
    super();
    // Runs after the fields are set up, as it needs the form. A constructor cannot wait, so the
    // dialog opens with the defaults.
    void this.showPresentTarget();
  }

  protected confirm(): Promise<void> {
    const { earningsTargetDate, earningsTargetAmount } = this.form.getRawValue();
    // Rounding is needed because 19.99 * 100 gives 1998.9999999999998 in floating point; the
    // target has to be 1999.
    const pence = Math.round(Number(earningsTargetAmount) * 100);
    return this.onConfirm(() => this.targets.setTarget(new Date(earningsTargetDate), pence), {
      loadingMsg: 'home.cards.earnings.target.loadingMessage',
      // Dismisses without a role, which the canDismiss set by the presenting service lets through;
      // it holds back backdrop and gesture.
      onSuccess: () => this.dialog.dismiss(),
    });
  }

  /** What the driver has typed by then stays. */
  private async showPresentTarget(): Promise<void> {
    const target = await firstValue(this.targets.earningsTarget);
    const { earningsTargetDate: date, earningsTargetAmount: amount } = this.form.controls;
    // setValue leaves a control pristine, so a dirty one has been touched by the driver. The two
    // fields are judged apart.
    if (target && amount.pristine) {
      amount.setValue(target.targetAmount / 100);
    }
    // A target whose time is up still lends its amount, but the date keeps the default ahead.
    if (target && date.pristine && targetTimeLeft(target) > 0) {
      date.setValue(dayjs(target.targetDate).format(localTime));
    }
  }
}

/** By a minute at least. */
export function isAhead({ value }: AbstractControl<string>): ValidationErrors | null {
  // diff cuts to whole minutes. At 10:00:30 a choice of 10:01 is 30 seconds off, gives 0 and is
  // refused; 10:02 gives 1 and passes. An empty or unreadable value gives NaN and is refused too.
  return dayjs(value).diff(dayjs(), 'minute') >= 1 ? null : { past: true };
}
