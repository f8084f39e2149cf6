import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { AppRoute } from '../app/routing/app-route';
import { FormFieldComponent } from '../ui/form-field.component';
import { PasswordStepBase } from './password-step.base';

@Component({
  selector: 'app-password-recovery',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  template: `
    <form [formGroup]="form">
      <app-form-frame
        title="resetPassword.name"
        [defaultBackRoute]="phonePage"
        action="resetPassword.changePassword"
        [isFormValid]="isFormValid()"
        (actionTapped)="onPasswordSubmitted()"
      >
        <p class="note">{{ 'resetPassword.newPassword' | translate }}</p>
        <!-- Tells a password manager whose password this is. -->
        <input type="text" autocomplete="username" hidden [value]="userNumber" />
        <app-form-field
          controlName="password"
          type="password"
          autocomplete="new-password"
          [placeholder]="'resetPassword.password' | translate"
          hint="login.passwordHint"
        />
        <app-form-field
          controlName="confirm"
          type="password"
          autocomplete="new-password"
          [placeholder]="'resetPassword.confirm' | translate"
          [hint]="confirmHint()"
        />
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
        }
      </app-form-frame>
    </form>
  `,
  styleUrls: ['../app/forms/form-page.css', '../ui/hint.css'],
})
export class PasswordRecoveryComponent extends PasswordStepBase {
  protected readonly phonePage = AppRoute.EnterPhoneLogin;

  protected override openNextPage(): Promise<unknown> {
    return this.navigation.navigateRoot(AppRoute.Home);
  }
}
