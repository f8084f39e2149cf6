/*
 * Takes an amount from the driver and charges it to the stored card or to one entered on the
 * add-card page. `load` suggests the balance, a tap goes through `validateForm` and
 * `onSubmitPayment`, and `BalancePaymentService` reports the result to `onOutcome`. A new card
 * comes back through `ionViewDidEnter`. Ionic can keep the page alive beneath another one, so work
 * for the visible page depends on `isOnScreen` and `left`, not on the component's lifetime.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import type { ViewDidEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Subject } from 'rxjs';

import { FormPageBase } from '../app/forms/form-page-base';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { CardDetails } from '../backoffice/model/card-details';
import type { FinancialRecord } from '../backoffice/model/driver-portal';
import { formatMoney } from '../jobs/model/money';
import { LoggingService } from '../logging/logging.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { LoadStateComponent } from '../ui/load-state.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import type { PaymentToCome } from './add-card.page';
import { BalancePaymentService, PaymentOutcome } from './balance-payment.service';
import { BalanceComponent } from './balance.component';
import { FinancialService } from './financial.service';
import { accountSymbol } from './model/account-symbol';
import { isPayable, toMinorUnits } from './model/payment-amount';
import { PaymentSucceedDetails, receiptOf } from './model/payment-succeed-details';

/** The driver pays the fleet by card. */
@Component({
  selector: 'app-financial-payment',
  imports: [
    BalanceComponent,
    ButtonFooterComponent,
    CommonHeaderComponent,
    ConstrainWidthDirective,
    IonButton,
    IonContent,
    IonFooter,
    IonProgressBar,
    LoadStateComponent,
    ReactiveFormsModule,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './financial-payment.page.html',
  styleUrls: ['../ui/field.css', './financial-payment.page.css'],
})
export class FinancialPaymentPage extends FormPageBase implements ViewDidEnter, ViewWillLeave {
  protected override readonly logger = inject(LoggingService).getLogger('FinancialPaymentPage');
  private readonly service = inject(FinancialService);
  private readonly payment = inject(BalancePaymentService);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly destroyRef = inject(DestroyRef);

  /**
   * Keeps the text as typed; `isPayable` refuses whatever is no amount or is below 10 minor units.
   */
  readonly form = new FormGroup({
    amount: new FormControl('', { nonNullable: true, validators: isPayable }),
  });

  protected readonly balanceRoute = AppRoute.Payment;
  protected readonly financial = signal<FinancialRecord | null>(null);
  protected readonly hasFailed = signal(false);
  protected readonly paymentSucceedDetails = signal<PaymentSucceedDetails | undefined>(undefined);
  protected readonly isPaying = this.payment.isPaying;
  /** From a tap until what it leads to is there. */
  private readonly isDeciding = signal(false);
  private readonly left = new Subject<void>();
  /**
   * True from `ionViewDidEnter` to `ionViewWillLeave`. Steps that follow an await check it, since
   * the driver may have gone elsewhere meanwhile.
   */
  private isOnScreen = false;

  /**
   * `isDeciding` covers the time before a payment runs, such as an open confirmation, so that a
   * second tap starts nothing.
   */
  protected readonly canPay = computed(() => this.isFormValid() && !this.isPaying() && !this.isDeciding());
  protected readonly currencySymbol = computed(() => {
    const financial = this.financial();
    return financial ? accountSymbol(financial) : '';
  });
  /**
   * Drops each `x` of a masked number: 'xxxx4242' becomes '•••• 4242'.
   */
  protected readonly last4 = computed(
    () => `•••• ${(this.financial()?.cardNumber ?? '').replaceAll('x', '')}`,
  );
  /**
   * Both are needed, as `storedCard` builds the charge from the number and the token.
   */
  protected readonly shouldShowPayWithExisting = computed(() => {
    const { cardNumber, cardToken } = this.financial() ?? {};
    return !!cardNumber && !!cardToken;
  });

  /**
   * The account may arrive before or after the page is on screen. Whichever of `load` and
   * `ionViewDidEnter` comes second calls `resume`, which therefore has both the account and a
   * listener.
   */
  constructor() {
    super();
    this.load();
    // Covers a page that is destroyed while still on screen; after an ordinary leave `isOnScreen`
    // is false and the call does nothing.
    this.destroyRef.onDestroy(() => this.ionViewWillLeave());
  }

  ionViewDidEnter(): void {
    this.isOnScreen = true;
    // Ends the decision that `onSubmitPayment` leaves open when it moves on to the add-card page.
    // It must come before `canPay` is read below.
    this.isDeciding.set(false);
    // Registered before `createCharge` or `resume`, so that an outcome of theirs finds its
    // listener.
    this.payment.onPageEntered((outcome) => this.onOutcome(outcome));
    // Whatever card waits here serves the return that brings it or nothing.
    const { card } = this.service;
    // Taken out whether it is used or not, so that a later visit cannot charge it again.
    this.service.card = undefined;
    const { info } = this.router.lastSuccessfulNavigation()?.extras ?? {};
    // Compares identity: only the very object that the last navigation carried as `info` is
    // charged.
    if (card && info === card && this.canPay()) {
      this.createCharge(card);
    } else if (this.financial()) {
      void this.payment.resume();
    }
  }

  ionViewWillLeave(): void {
    // A page that is destroyed long after it was left must not speak for the one on the screen.
    if (this.isOnScreen) {
      this.isOnScreen = false;
      this.left.next();
      this.payment.onPageLeft();
    }
  }

  protected load(): void {
    this.hasFailed.set(false);
    this.service
      .getFinancial()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (financial) => {
          this.financial.set(financial);
          // Only a debt is suggested, 12.5 as '12.50'. With a balance of 0 or less the field keeps
          // what it holds.
          if (financial.balance > 0) {
            this.form.controls.amount.setValue(financial.balance.toFixed(2));
          }
          if (this.isOnScreen) {
            void this.payment.resume();
          }
        },
        error: (error: unknown) => {
          this.logger.warn('load', error);
          this.hasFailed.set(true);
        },
      });
  }

  protected async validateForm(useExistingCard: boolean): Promise<void> {
    const financial = this.financial();
    if (!this.canPay() || !financial) {
      return;
    }
    // Set before the first await. A refusal, a started charge or a failed navigation clears it; in
    // the other cases the next `ionViewDidEnter` does.
    this.isDeciding.set(true);
    // Asks only above the balance: at 20.5, 2050 passes and 2051 asks. A credit of 20.5 sets the
    // same limit. Without the rounding, 19.99 * 100 would be 1998.9999999999998 and paying exactly
    // 1999 would ask too.
    if (this.amount > Math.round(Math.abs(financial.balance) * 100) && !(await this.confirmPayment())) {
      this.isDeciding.set(false);
    } else if (this.isOnScreen) {
      await this.onSubmitPayment(useExistingCard, financial);
    }
  }

  protected onSuccessfulPaymentDone(): void {
    this.onBackBtn();
  }

  private async onSubmitPayment(useExistingCard: boolean, financial: FinancialRecord): Promise<void> {
    if (useExistingCard) {
      this.createCharge(storedCard(financial));
      this.isDeciding.set(false);
      return;
    }
    // The next page gets major units, so 1050 is handed on as 10.5.
    const info: PaymentToCome = { paymentValue: this.amount / 100, currSym: this.currencySymbol() };
    if (!(await this.navigation.navigateForward(AppRoute.AddCard, { info }))) {
      this.isDeciding.set(false);
    }
  }

  /**
   * Reads the form anew, so a card from the add-card page is charged what the field holds on
   * return. Nothing waits for the promise, as the result comes through `onOutcome`.
   */
  private createCharge(card: CardDetails): void {
    void this.payment.pay(card, this.amount);
  }

  private confirmPayment(): Promise<boolean> {
    return this.alerts.confirm({
      header: 'financialPayment.confirmPaymentHeader',
      message: {
        key: 'financialPayment.confirmPaymentBody',
        params: { amount: formatMoney(this.amount / 100, this.currencySymbol()) },
      },
      until: this.left,
    });
  }

  /**
   * A paid charge shows its receipt here, and an unclear one leads back to the account. When it is
   * still unclear the driver is asked first, and a yes only keeps the page open: paying again
   * takes another tap.
   */
  private async onOutcome(outcome: PaymentOutcome): Promise<void> {
    if (outcome.kind === 'paid') {
      this.paymentSucceedDetails.set(receiptOf(outcome.charge));
    } else if (outcome.kind === 'unclear') {
      this.onBackBtn();
    } else if (outcome.kind === 'stillUnclear' && !(await this.wantsToPayAgain()) && this.isOnScreen) {
      this.onBackBtn();
    }
  }

  private wantsToPayAgain(): Promise<boolean> {
    return this.alerts.confirm({
      message: 'financialPayment.lastUnclear',
      yes: 'financialPayment.payAgain',
      until: this.left,
    });
  }

  private onBackBtn(): void {
    void this.navigation.navigateBack(AppRoute.Payment);
  }

  /** In minor units. */
  private get amount(): number {
    return toMinorUnits(this.form.controls.amount.value);
  }
}

/** The fleet keeps no expiry with the card, and the payment asks for one. */
function storedCard({ cardNumber = '', cardToken = '' }: FinancialRecord): CardDetails {
  // The token travels as `cc3DSecureID`, which `FinancialService.createCharge` sends as the card's
  // token. The expiry is December of next year in two digits: 27 during 2026, and 0 during 2099,
  // which the service pads to '00'.
  return Object.assign(new CardDetails(), {
    pan: cardNumber,
    cc3DSecureID: cardToken,
    expiryMonth: 12,
    expiryYear: (new Date().getFullYear() + 1) % 100,
  });
}
