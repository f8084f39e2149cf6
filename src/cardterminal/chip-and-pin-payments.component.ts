import { Component, computed, DestroyRef, inject, input, OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { delay, filter, take } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import { ActiveJob, JobProgression } from '../jobs/model/active-job';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { FontSizeDirective } from '../ui/font-size.directive';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { CardPaymentService } from './card-payment.service';
import { FleetMoneyService } from './fleet-money.service';
import { CardOutcome, ChipPinAuthStage, failureOf } from './model/card-payment';
import { isServerTokenError, nameOf } from './model/terminal-error';

/** What the driver reads while something is under way. */
const progressTexts: Record<ChipPinAuthStage, string> = {
  [ChipPinAuthStage.INITIALISING]: 'jobPayment.chipPinPayment.waitForReader',
  [ChipPinAuthStage.CHECKING_PREVIOUS]: 'jobPayment.chipPinPayment.checkingPrevious',
  [ChipPinAuthStage.GETTING_CREDENTIALS]: 'jobPayment.chipPinPayment.gettingCredentials',
  [ChipPinAuthStage.AUTHORISING]: 'jobPayment.chipPinPayment.waitForAuthorisation',
  [ChipPinAuthStage.AUTHORISED]: 'jobPayment.chipPinPayment.confirmingTransaction',
};

/** What is paid stays on the screen for so long after the job has moved on. In milliseconds. */
const farewell = 5000;

/** Shows how far the passenger's card payment has come. It can go on without this dialog. */
@Component({
  selector: 'app-chip-pin-payments',
  imports: [ButtonFooterComponent, FontSizeDirective, IonButton, IonSpinner, SvgIconComponent, TranslatePipe],
  templateUrl: './chip-and-pin-payments.component.html',
  styleUrls: ['../ui/sheet.css', './chip-and-pin-payments.component.css'],
})
export class ChipAndPinPaymentsComponent implements OnInit, ViewWillLeave {
  readonly job = input.required<ActiveJob>();
  readonly amountToPay = input.required<() => Promise<number>>();
  /** Called once, with what the passenger has paid. */
  readonly onSuccess = input.required<(amount: number) => unknown>();

  private readonly payments = inject(CardPaymentService);
  private readonly money = inject(FleetMoneyService);
  private readonly dialog = inject(IonModalToken);
  private readonly destroyRef = inject(DestroyRef);
  private readonly activeJob = inject(DeviceStoreService).activeJob;

  protected readonly Stage = ChipPinAuthStage;
  protected readonly progressTexts = progressTexts;
  protected readonly stage = this.payments.stage;
  protected readonly isSlow = this.payments.isSlow;
  /** Absent while the payment is under way. */
  protected readonly outcome = signal<CardOutcome | undefined>(undefined);
  protected readonly result = computed(() => {
    const outcome = this.outcome();
    return outcome?.kind === 'paid' ? { ...outcome, amount: this.money.text(outcome.amount) } : undefined;
  });
  /** The dispatch server says in its own words why it gives no access to the terminal. */
  protected readonly serverError = computed(() => {
    const failure = failureOf(this.outcome());
    return isServerTokenError(failure) ? failure.error : '';
  });
  protected readonly errorText = computed(() => `error.sumupTerminal.${nameOf(failureOf(this.outcome()))}`);

  /** The dialog is on its way out: nobody waits here for the card any more. */
  private hasLeft = false;

  ngOnInit(): void {
    void this.makePayment();
  }

  ionViewWillLeave(): void {
    this.hasLeft = true;
  }

  private async makePayment(): Promise<void> {
    const isOpen = () => !this.hasLeft && !this.destroyRef.destroyed;
    this.outcome.set(undefined);
    const outcome = await this.payments.take(this.job(), this.amountToPay(), isOpen);
    if (!isOpen()) {
      return;
    }
    this.outcome.set(outcome);
    if (outcome.kind === 'paid') {
      this.onSuccess()(outcome.amount);
      this.closeAfterPayment('confirmTimeout', farewell);
    }
  }

  protected onTryAgain(): void {
    if (this.outcome()) {
      void this.makePayment();
    }
  }

  protected onDismiss(): void {
    this.closeAfterPayment('success');
  }

  protected onPayCash(): void {
    this.hasLeft = true;
    void this.payments.end();
    void this.dialog.dismiss(undefined, 'no-pay');
  }

  /** The completion may fail, and then the driver still has to do something about that. */
  private closeAfterPayment(role: string, wait = 0): void {
    this.activeJob
      .pipe(
        filter((job) => job?.jobProgression !== JobProgression.PAY),
        take(1),
        delay(wait),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe(() => void this.dialog.dismiss(undefined, role));
  }
}
