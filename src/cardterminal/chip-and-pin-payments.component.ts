import { Component, computed, DestroyRef, inject, input, OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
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
import { journeyOf } from './model/card-attempt';
import { ChipPinAuthStage } from './model/card-payment';
import { isServerTokenError, nameOf } from './model/terminal-error';
import { TerminalLoginService } from './terminal-login.service';

/** What the driver reads while something is under way. */
const progressTexts: Partial<Record<ChipPinAuthStage, string>> = {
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
export class ChipAndPinPaymentsComponent implements OnInit {
  readonly job = input.required<ActiveJob>();
  readonly amountToPay = input.required<number>();
  /** Called once, when the passenger has paid. */
  readonly onSuccess = input.required<() => unknown>();

  private readonly payments = inject(CardPaymentService);
  private readonly login = inject(TerminalLoginService);
  private readonly dialog = inject(IonModalToken);
  private readonly destroyRef = inject(DestroyRef);
  private readonly activeJob = inject(DeviceStoreService).activeJob;

  protected readonly Stage = ChipPinAuthStage;
  private readonly payment = computed(() => {
    const payment = this.payments.payment();
    // Until the terminal is done with somebody else's.
    return payment?.journey === journeyOf(this.job()) ? payment : undefined;
  });
  protected readonly stage = computed(() =>
    this.login.isFetchingToken()
      ? ChipPinAuthStage.GETTING_CREDENTIALS
      : (this.payment()?.stage ?? ChipPinAuthStage.CHECKING_PREVIOUS),
  );
  protected readonly progressText = computed(() => progressTexts[this.stage()]);
  protected readonly result = computed(() => this.payment()?.result);
  /** The dispatch server says in its own words why it gives no access to the terminal. */
  protected readonly serverError = computed(() => {
    const failure = this.payment()?.failure;
    return isServerTokenError(failure) ? failure.error : '';
  });
  protected readonly errorText = computed(() => `error.sumupTerminal.${nameOf(this.payment()?.failure)}`);

  ngOnInit(): void {
    void this.makePayment();
  }

  private async makePayment(): Promise<void> {
    const isOpen = () => !this.destroyRef.destroyed;
    if ((await this.payments.take(this.job(), this.amountToPay(), isOpen)) && isOpen()) {
      this.onSuccess()();
      this.closeAfterPayment('confirmTimeout', farewell);
    }
  }

  protected onTryAgain(): void {
    if (this.stage() === ChipPinAuthStage.FAILED) {
      void this.makePayment();
    }
  }

  protected onDismiss(): void {
    this.closeAfterPayment('success');
  }

  protected onPayCash(): void {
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
