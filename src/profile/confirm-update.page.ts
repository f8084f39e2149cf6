/*
 * Adapts the shared page for confirming a phone number to a driver who already has an account. The
 * base class and the template from registration do the work; what is set here is the title, the
 * page for correcting the number and the step after a confirmed code.
 */
import { Component, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { AppRoute } from '../app/routing/app-route';
import { DriverAccountStatus } from '../backoffice/model/fleet';
import { LoggingService } from '../logging/logging.service';
import { PhoneConfirmBase } from '../register/phone-confirm.base';
import { ResendCodeComponent } from '../register/resend-code.component';
import { FormFieldComponent } from '../ui/form-field.component';

/** Confirms the mobile number that the driver has just changed. */
@Component({
  selector: 'app-confirm-update',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, ResendCodeComponent, TranslatePipe],
  templateUrl: '../register/phone-confirm.page.html',
  styleUrls: [
    '../login/login-form.css',
    '../app/forms/form-page.css',
    '../ui/hint.css',
    '../register/phone-confirm.page.css',
  ],
})
export class ConfirmUpdatePage extends PhoneConfirmBase {
  protected override readonly logger = inject(LoggingService).getLogger('ConfirmUpdatePage');
  protected override readonly title = 'profile.personalInformationPage.confirmUpdatePage.headerTitle';
  protected override readonly phonePage = AppRoute.PersonalInfo;

  /**
   * Goes back to the personal details, where the number was entered, and does not wait for the
   * navigation to end.
   */
  override onChangePhoneNumber(): void {
    void this.navigation.navigateBack(this.phonePage);
  }

  protected override openNextPage(): Promise<void> {
    // The personal details page sets the status to REGISTERED when it sends a new number; this
    // undoes it before the profile opens.
    this.appState.setSession({ driverStatus: DriverAccountStatus.ACTIVE });
    return this.goForward(AppRoute.Profile);
  }
}
