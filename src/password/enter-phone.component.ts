/*
 * Asks for the phone number with which a new password is requested. The template binds to the
 * form, its validity, the error and the submit handler inherited from the base, while this class
 * adds the routes and the way to sign up. That way is offered only while there is an error.
 */
import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { AppRoute } from '../app/routing/app-route';
import { FormFieldComponent } from '../ui/form-field.component';
import { PhoneStepBase } from './phone-step.base';

/**
 * The sign-up link has `type="button"` because a button within a form submits it by default.
 */
@Component({
  selector: 'app-enter-phone',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  template: `
    <form [formGroup]="form">
      <app-form-frame
        title="resetPassword.name"
        [defaultBackRoute]="loginRoute"
        action="common.next"
        [isFormValid]="isFormValid()"
        (actionTapped)="onLoginSubmitted()"
      >
        <p class="note">{{ 'resetPassword.enterPhoneText' | translate }}</p>
        <app-form-field
          controlName="phone"
          type="tel"
          autocomplete="tel"
          [placeholder]="'signup.phone.phoneLabel' | translate"
          hint="login.passwordHint"
        />
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
          <p>
            {{ 'resetPassword.retryLoginID' | translate }}
            <button type="button" class="link" (click)="onSignUp()">
              {{ 'resetPassword.signUp' | translate }}
            </button>
          </p>
        }
      </app-form-frame>
    </form>
  `,
  styleUrls: ['../login/login-form.css', '../app/forms/form-page.css', '../ui/hint.css'],
})
export class EnterPhoneComponent extends PhoneStepBase {
  /**
   * The class only names the route; the base class holds the submit handler that the template
   * calls.
   */
  protected override readonly codePage = AppRoute.VerifyCode;
  protected readonly loginRoute = AppRoute.Login;

  /** The login leads to the registration. */
  onSignUp(): void {
    // Nothing waits for the navigation, so `void` marks its promise as deliberately dropped.
    void this.navigation.navigateBack(AppRoute.Login);
  }
}
