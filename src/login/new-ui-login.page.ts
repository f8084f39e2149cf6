import { Component, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { ownRegisterStage } from '../app/state/own-register-stage';
import { RegisterStep, StoredUser } from '../app/state/stored-records';
import { DriverAccountStatus } from '../backoffice/model/fleet';
import { DriverMembership } from '../onboarding/model/onboarding-driver';
import { OnboardingService } from '../onboarding/onboarding.service';
import { FleetJoinService } from '../register/fleet-join.service';
import { firstValue } from '../ui/streams';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { TolvexCheckboxComponent } from '../ui/tolvex-checkbox.component';
import { LoginCardComponent } from './login-card.component';
import { LoginFieldComponent } from './login-field.component';
import { LoginFormPageBase } from './login-form-page.base';

/** The login of builds for one fleet. It also takes a new driver to the next step on the way into that fleet. */
@Component({
  selector: 'app-login',
  imports: [
    IonContent,
    LoginCardComponent,
    LoginFieldComponent,
    ReactiveFormsModule,
    TolvexButtonComponent,
    TolvexCheckboxComponent,
    TranslatePipe,
  ],
  templateUrl: './new-ui-login.page.html',
  styleUrls: ['./login-form.css', './new-ui-login.page.css'],
})
export class NewUiLoginPage extends LoginFormPageBase {
  protected override readonly forgottenPasswordRoute = AppRoute.NewUiForgottenPassword;

  private readonly appState = inject(AppStateService);
  private readonly fleetJoin = inject(FleetJoinService);
  private readonly onboarding = inject(OnboardingService);

  signUpTapped(): void {
    void this.navigation.navigateForward(AppRoute.NewUiSignup);
  }

  /** The login itself asks for the fleet of the build. */
  protected override fleetToAskFor(): undefined {
    return undefined;
  }

  protected override async openNextPage(user: StoredUser | string): Promise<void> {
    const route =
      this.loginService.isTestUser(user) || !this.appState.isWhitelabelApp
        ? AppRoute.Home
        : await this.findNextStep();
    if (route !== null) {
      await this.navigation.navigateRoot(route);
    }
  }

  /** Null when the driver could not join the fleet, and so has to stay. */
  private async findNextStep(): Promise<AppRoute | null> {
    if (this.isPhoneToConfirm()) {
      return AppRoute.NewUiPhoneVerification;
    }
    if (!this.appState.session.value?.fleet && !(await this.fleetJoin.join())) {
      return null;
    }
    return (await this.isOnboarding()) ? AppRoute.NewUiOnboardingOverview : AppRoute.Home;
  }

  private isPhoneToConfirm(): boolean {
    const stage = ownRegisterStage(this.deviceStore);
    const status = this.appState.session.value?.driverStatus;
    if (status === DriverAccountStatus.ACTIVE) {
      // Confirmed, perhaps on another phone.
      if (stage) {
        this.deviceStore.clearRegisterStage();
      }
      return false;
    }
    return status === DriverAccountStatus.REGISTERED || stage?.step === RegisterStep.PHONE_CONFIRM;
  }

  private async isOnboarding(): Promise<boolean> {
    const session = this.appState.session.value;
    try {
      const driver = session && (await firstValue(this.onboarding.getDriver(session, false)));
      return driver?.membership === DriverMembership.ONBOARDING;
    } catch (error) {
      // An administration that does not answer must keep no driver from working.
      this.logger.error('isOnboarding', error);
      return false;
    }
  }
}
