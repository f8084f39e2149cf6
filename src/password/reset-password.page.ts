import { Component, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { DriverMembership } from '../onboarding/model/onboarding-driver';
import { OnboardingService } from '../onboarding/onboarding.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { firstValue } from '../ui/streams';
import { PasswordStepBase } from './password-step.base';
import { RecoveryCardComponent } from './recovery-card.component';

@Component({
  selector: 'app-reset-password',
  imports: [FormFieldComponent, IonContent, ReactiveFormsModule, RecoveryCardComponent, TranslatePipe],
  template: `
    <ion-content>
      <form [formGroup]="form">
        <app-recovery-card
          [info]="'resetPassword.recoveryText' | translate: { phone: userNumber }"
          [error]="error()"
          action="resetPassword.changePassword"
          [isFormValid]="isFormValid()"
          (actionTapped)="onPasswordSubmitted()"
        >
          <!-- Tells a password manager whose password this is. -->
          <input type="text" autocomplete="username" hidden [value]="userNumber" />
          <app-form-field
            controlName="password"
            type="password"
            autocomplete="new-password"
            icon="password"
            [placeholder]="'login.placeholder.newUI.password' | translate"
            hint="login.passwordHint"
          />
          <app-form-field
            controlName="confirm"
            type="password"
            autocomplete="new-password"
            icon="password"
            [placeholder]="'login.placeholder.newUI.repeatPassword' | translate"
            [hint]="confirmHint()"
          />
        </app-recovery-card>
      </form>
    </ion-content>
  `,
  styleUrl: '../login/login-form.css',
})
export class ResetPasswordPage extends PasswordStepBase {
  protected override readonly logger = inject(LoggingService).getLogger('ResetPasswordPage');
  private readonly appState = inject(AppStateService);
  private readonly onboarding = inject(OnboardingService);

  protected override async openNextPage(): Promise<void> {
    await this.navigation.navigateRoot(await this.findNextPage());
  }

  private async findNextPage(): Promise<AppRoute> {
    const session = this.appState.session.value;
    try {
      const driver = session && (await firstValue(this.onboarding.getDriver(session, false)));
      if (driver) {
        return pages[driver.membership ?? DriverMembership.ACTIVE] ?? AppRoute.Home;
      }
    } catch (error) {
      this.logger.error('findNextPage', error);
    }
    // Its login takes a driver who has no fleet yet into that of the build.
    return AppRoute.NewUiLogin;
  }
}

const pages: Partial<Record<DriverMembership, AppRoute>> = {
  [DriverMembership.ONBOARDING]: AppRoute.NewUiOnboardingOverview,
  [DriverMembership.SUSPENDED]: AppRoute.NewUiLogin,
};
