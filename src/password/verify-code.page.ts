import { Component } from '@angular/core';
import { ReactiveFormsModule, Validators } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { AppRoute } from '../app/routing/app-route';
import { FormFieldComponent } from '../ui/form-field.component';
import { CodeStepBase } from './code-step.base';

@Component({
  selector: 'app-verify-code',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  template: `
    <form [formGroup]="form">
      <app-form-frame
        title="resetPassword.name"
        [defaultBackRoute]="phonePage"
        action="resetPassword.sendCode"
        [isFormValid]="isFormValid()"
        (actionTapped)="onCodeSubmitted()"
      >
        <p class="note">{{ 'resetPassword.recoveryText' | translate: { phone: phoneNumber } }}</p>
        <app-form-field
          controlName="verifyCode"
          autocomplete="one-time-code"
          [placeholder]="'resetPassword.verifyCode' | translate"
          hint="login.passwordHint"
        />
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
          <p>
            {{ 'resetPassword.noCode' | translate }}
            <button type="button" class="link" (click)="onSubmitLogin()">
              {{ 'resetPassword.resend' | translate }}
            </button>
          </p>
        }
      </app-form-frame>
    </form>
  `,
  styleUrls: ['../login/login-form.css', '../app/forms/form-page.css', '../ui/hint.css'],
})
export class VerifyCodePage extends CodeStepBase {
  protected override readonly passwordPage = AppRoute.NewPassword;
  protected readonly phonePage = AppRoute.EnterPhoneLogin;

  constructor() {
    super();
    this.form.controls.verifyCode.addValidators(Validators.minLength(6));
  }

  onSubmitLogin(): void {
    void this.navigation.navigateBack(AppRoute.EnterPhoneLogin);
  }
}
