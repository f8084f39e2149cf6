/*
 * Shows the onboarding form for VAT, card and bank details and submits it through the shared
 * onboarding page base. The form group holds the values and their validity, while a separate list
 * of sections decides the headings, order, icons and widths in the template. The two are tied
 * together by field name alone. Submitting makes a driver update call and turns an error code in
 * its answer into a failure.
 */
import { Component } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { InputFieldComponent } from '../ui/input-field.component';
import { firstValue } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { OnboardingFormPage } from './onboarding-form-page.base';
import { OnboardingFrameComponent } from './onboarding-frame.component';

/**
 * A function, so that each field gets a control of its own; one shared control would make the
 * fields mirror each other. Being non-nullable, a control goes back to its initial value on reset,
 * not to null.
 */
const required = () => new FormControl('', { nonNullable: true, validators: Validators.required });

/** How the fleet pays the driver. It has no place for the details yet: they are neither sent nor kept anywhere. */
@Component({
  selector: 'app-billing-information',
  imports: [
    InputFieldComponent,
    OnboardingFrameComponent,
    ReactiveFormsModule,
    SvgIconComponent,
    TranslatePipe,
  ],
  template: `
    <form [formGroup]="form">
      <app-onboarding-frame
        heading="signup.onboarding.pageHeadings.billingInfo"
        [canSubmit]="isFormValid()"
        (submitted)="onSubmit()"
      >
        @for (section of sections; track $index) {
          @if (section.heading) {
            <h2>{{ section.heading | translate }}</h2>
          }
          <div class="fields">
            @for (field of section.fields; track field.name) {
              <input-field
                autocomplete="off"
                [class.half]="field.isHalf"
                [controlName]="field.name"
                [placeholder]="'signup.onboarding.placeholders.' + field.name | translate"
              >
                @if (field.icon) {
                  <svg-icon [name]="field.icon" />
                }
              </input-field>
            }
          </div>
        }
      </app-onboarding-frame>
    </form>
  `,
  styleUrls: ['../app/forms/form-page.css', './onboarding-form.css'],
})
export class BillingInformationPage extends OnboardingFormPage {
  /**
   * A key here must match a name in the sections below, which the template hands to the input
   * field as its control name. A required control without a field on the page would keep the form
   * invalid with nothing for the driver to fill in.
   */
  override readonly form = new FormGroup({
    vatNumber: required(),
    nameOnCard: required(),
    cardNumber: required(),
    cardExpiry: required(),
    cardCVV: required(),
    bankAccountName: required(),
    bankAccountNumber: required(),
    bankSortCode: required(),
    bankIBAN: required(),
    bankSWIFT: required(),
  });

  /**
   * The name does double duty: 'cardExpiry' picks the control and also the placeholder text
   * 'signup.onboarding.placeholders.cardExpiry'. Renaming a field therefore means changing the
   * form, this list and the translations together. Expiry and CVV are marked as half fields, which
   * gives them the class for it.
   */
  protected readonly sections = [
    { heading: '', fields: [{ name: 'vatNumber', icon: '', isHalf: false }] },
    {
      heading: 'signup.onboarding.pageHeadings.cardDetails',
      fields: [
        { name: 'nameOnCard', icon: 'user', isHalf: false },
        { name: 'cardNumber', icon: 'card', isHalf: false },
        { name: 'cardExpiry', icon: 'calendar', isHalf: true },
        { name: 'cardCVV', icon: 'cvv', isHalf: true },
      ],
    },
    {
      heading: 'signup.onboarding.pageHeadings.bankDetails',
      fields: [
        { name: 'bankAccountName', icon: 'user', isHalf: false },
        { name: 'bankAccountNumber', icon: 'card', isHalf: false },
        { name: 'bankSortCode', icon: 'digits', isHalf: false },
        { name: 'bankIBAN', icon: 'digits', isHalf: false },
        { name: 'bankSWIFT', icon: 'digits', isHalf: false },
      ],
    },
  ];

  protected onSubmit(): Promise<void> {
    return this.submit(async (session) => {
      const { errorCode } = await firstValue(this.onboarding.updateDriver(session, {}));
      // The service reports a refusal as an ordinary answer with a code other than 0, so it has to
      // be thrown here for the submission to count as failed.
      if (errorCode !== 0) {
        throw this.failure('error.generic');
      }
    });
  }
}
