/*
 * Asks for the phone number in a card layout, with the form, its validity, the error and the
 * submit handler inherited from the same base as the other phone step. The error is passed to the
 * card instead of being laid out here, and a second button leads drivers who already have an
 * account to the login.
 */
import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../app/routing/app-route';
import { FormFieldComponent } from '../ui/form-field.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { PhoneStepBase } from './phone-step.base';
import { RecoveryCardComponent } from './recovery-card.component';

/**
 * The form group wraps the whole card, so that the field projected into it finds its control by
 * the name `phone`.
 */
@Component({
  selector: 'app-enter-phone',
  imports: [
    FormFieldComponent,
    IonContent,
    ReactiveFormsModule,
    RecoveryCardComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  template: `
    <ion-content>
      <form [formGroup]="form">
        <app-recovery-card
          [info]="'resetPassword.enterPhoneText' | translate"
          [error]="error()"
          action="common.continue"
          [isFormValid]="isFormValid()"
          (actionTapped)="onLoginSubmitted()"
        >
          <app-form-field
            controlName="phone"
            type="tel"
            autocomplete="tel"
            icon="mobile"
            [placeholder]="'login.placeholder.newUI.tel' | translate"
            hint="login.passwordHint"
          />
          <tolvex-button footer buttonStyle="outline" buttonSize="large" (click)="loginTapped()">
            {{ 'signup.alreadyRegistered' | translate }} <b>{{ 'login.login' | translate }}</b>
          </tolvex-button>
        </app-recovery-card>
      </form>
    </ion-content>
  `,
  styleUrl: '../login/login-form.css',
})
export class EnterPhonePage extends PhoneStepBase {
  /**
   * Keeps this variant on its own routes: both this one and the login below differ from those of
   * the other phone step.
   */
  protected override readonly codePage = AppRoute.NewUiForgottenPasswordVerify;

  /**
   * Protected is enough for the template to call it.
   */
  protected loginTapped(): void {
    void this.navigation.navigateBack(AppRoute.NewUiLogin);
  }
}
