import { Component, computed, DestroyRef, ElementRef, inject, signal, viewChild } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { Router } from '@angular/router';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { PaymentMethod, Stripe, StripeCardNumberElement } from '@stripe/stripe-js';

import { InterruptibleFormPageBase } from '../app/forms/interruptible-form-page.base';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { CardDetails } from '../backoffice/model/card-details';
import { formatMoney } from '../jobs/model/money';
import { LoggingService } from '../logging/logging.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { InputFieldComponent } from '../ui/input-field.component';
import { TolvexCheckboxComponent } from '../ui/tolvex-checkbox.component';
import { loadCardProcessor } from './card-processor';
import { FinancialService } from './financial.service';

/** What the card is asked for. */
export interface PaymentToCome {
  /** In major units. */
  readonly paymentValue: number;
  readonly currSym: string;
}

type FieldName = 'cardNumber' | 'cardExpiry' | 'cardCvc';

/** The driver enters a new card, in fields of the card processor, for the payment that waits under this page. */
@Component({
  selector: 'app-add-card',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    ConstrainWidthDirective,
    InputFieldComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonSpinner,
    ReactiveFormsModule,
    TolvexCheckboxComponent,
    TranslatePipe,
  ],
  templateUrl: './add-card.page.html',
  styleUrls: ['../ui/field.css', '../ui/hint.css', './add-card.page.css'],
})
export class AddCardPage extends InterruptibleFormPageBase implements ViewDidEnter {
  protected override readonly logger = inject(LoggingService).getLogger('AddCardPage');
  private readonly service = inject(FinancialService);

  readonly form = new FormGroup({
    ccCardholderName: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.pattern(/\S/)],
    }),
    remember: new FormControl(false, { nonNullable: true }),
  });

  protected readonly paymentRoute = AppRoute.FinancialPayment;
  protected readonly amount: string;
  protected readonly isLoading = signal(true);
  protected readonly isSending = signal(false);
  /** The processor's own words. */
  protected readonly errors = signal<Partial<Record<FieldName, string>>>({});
  protected readonly failure = signal('');
  protected readonly canPay = computed(
    () =>
      this.isFormValid() &&
      !this.isLoading() &&
      !this.isSending() &&
      !Object.values(this.errors()).some(Boolean),
  );

  private readonly numberPlace = viewChild.required<ElementRef<HTMLElement>>('number');
  private readonly expiryPlace = viewChild.required<ElementRef<HTMLElement>>('expiry');
  private readonly cvcPlace = viewChild.required<ElementRef<HTMLElement>>('cvc');
  private stripe?: Stripe;
  private number?: StripeCardNumberElement;
  private readonly fields: { destroy(): unknown }[] = [];
  private isSettingUp = false;

  constructor() {
    super();
    const payment = inject(Router).currentNavigation()?.extras.info as PaymentToCome | undefined;
    this.amount = formatMoney(payment?.paymentValue ?? 0, payment?.currSym ?? '');
    inject(DestroyRef).onDestroy(() => this.fields.forEach((field) => field.destroy()));
  }

  ionViewDidEnter(): void {
    // Again for a driver who was elsewhere when the fields were there.
    if (this.isLoading() && !this.isSettingUp) {
      void this.setUp();
    }
  }

  protected async onPay(): Promise<void> {
    this.form.markAllAsTouched();
    if (!this.canPay() || !this.stripe || !this.number) {
      return;
    }
    this.isSending.set(true);
    this.failure.set('');
    try {
      const { ccCardholderName: name, remember } = this.form.getRawValue();
      const { paymentMethod, error } = await this.stripe.createPaymentMethod({
        type: 'card',
        card: this.number,
        billing_details: { name },
      });
      // Once the driver is elsewhere, the payment that asked for the card is over.
      if (paymentMethod && this.isShown) {
        const card = toCard(paymentMethod, name, remember);
        this.service.card = card;
        await this.navigation.navigateBack(AppRoute.FinancialPayment, { info: card });
      } else if (error) {
        this.failure.set(error.message ?? '');
      }
    } catch {
      await this.alerts.show({ message: 'error.generic', closesOnJobOffer: true });
    } finally {
      this.isSending.set(false);
    }
  }

  private async setUp(): Promise<void> {
    this.isSettingUp = true;
    try {
      const key = await this.service.stripeKey;
      const stripe = key && (await loadCardProcessor(key));
      if (!stripe) {
        throw new Error('No card processor');
      }
      if (this.isShown) {
        this.mount(stripe);
        this.isLoading.set(false);
      }
    } catch (error) {
      this.logger.warn('setUp', error);
      if (this.isShown) {
        await this.alerts.show({ message: 'error.generic', closesOnJobOffer: true });
        await this.goBack(AppRoute.FinancialPayment);
      }
    } finally {
      this.isSettingUp = false;
    }
  }

  private mount(stripe: Stripe): void {
    const theme = getComputedStyle(document.body);
    const colour = (name: string) => theme.getPropertyValue(name).trim();
    const text = { color: colour('--app-text'), fontFamily: theme.fontFamily, fontSize: '18px' };
    const style = { base: { ...text, '::placeholder': { color: colour('--app-muted') } }, invalid: text };
    const elements = stripe.elements();
    const number = elements.create('cardNumber', { style, showIcon: true, iconStyle: 'solid' });
    const expiry = elements.create('cardExpiry', { style });
    const cvc = elements.create('cardCvc', { style });
    this.fields.push(number, expiry, cvc);
    const follow =
      (name: FieldName) =>
      ({ error }: { error?: { message: string } }) =>
        this.errors.update((errors) => ({ ...errors, [name]: error?.message }));
    number.on('change', follow('cardNumber'));
    expiry.on('change', follow('cardExpiry'));
    cvc.on('change', follow('cardCvc'));
    number.mount(this.numberPlace().nativeElement);
    expiry.mount(this.expiryPlace().nativeElement);
    cvc.mount(this.cvcPlace().nativeElement);
    this.stripe = stripe;
    this.number = number;
  }
}

function toCard({ id, card }: PaymentMethod, cardholderName: string, remember: boolean): CardDetails {
  return Object.assign(new CardDetails(), {
    cc3DSecureID: id,
    pan: card?.last4 ?? '',
    expiryMonth: card?.exp_month ?? 0,
    expiryYear: (card?.exp_year ?? 0) % 100,
    cardholderName,
    remember,
  });
}
