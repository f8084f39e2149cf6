import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../app/routing/app-route';
import { FormFieldComponent } from '../ui/form-field.component';
import { CodeStepBase } from './code-step.base';
import { RecoveryCardComponent } from './recovery-card.component';

@Component({
  selector: 'app-verify-code',
  imports: [FormFieldComponent, IonContent, ReactiveFormsModule, RecoveryCardComponent, TranslatePipe],
  template: `
    <ion-content>
      <form [formGroup]="form">
        <app-recovery-card
          [info]="'resetPassword.recoveryText' | translate: { phone: phoneNumber }"
          [error]="error()"
          action="common.continue"
          [isFormValid]="isFormValid()"
          (actionTapped)="onCodeSubmitted()"
        >
          <app-form-field
            controlName="verifyCode"
            autocomplete="one-time-code"
            icon="digits"
            [placeholder]="'resetPassword.verifyCode' | translate"
          />
        </app-recovery-card>
      </form>
    </ion-content>
  `,
  styleUrl: '../login/login-form.css',
})
export class NewUiVerifyCodePage extends CodeStepBase {
  protected override readonly passwordPage = AppRoute.NewUiForgottenPasswordReset;
}
