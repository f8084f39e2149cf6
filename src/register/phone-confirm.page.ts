/*
 * Supplies what the shared code form leaves open: its texts, its progress and where it leads. The
 * base class checks the code and calls openNextPage only when the server hasn't refused it. The
 * stored registration step then tells a new registration, which goes on to the invite page, from a
 * changed number, which returns home.
 */
import { Component, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { AppRoute } from '../app/routing/app-route';
import { ownRegisterStage } from '../app/state/own-register-stage';
import { RegisterStep } from '../app/state/stored-records';
import { LoggingService } from '../logging/logging.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { PhoneConfirmBase } from './phone-confirm.base';
import { RegistrationProgress } from './registration-progress';
import { ResendCodeComponent } from './resend-code.component';

/** Confirms the phone number of a registration, or one that was changed and is still to be confirmed. */
@Component({
  selector: 'app-phone-confirm',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, ResendCodeComponent, TranslatePipe],
  templateUrl: './phone-confirm.page.html',
  styleUrls: [
    '../login/login-form.css',
    '../app/forms/form-page.css',
    '../ui/hint.css',
    './phone-confirm.page.css',
  ],
})
export class PhoneConfirmPage extends PhoneConfirmBase {
  protected override readonly logger = inject(LoggingService).getLogger('PhoneConfirmPage');
  protected override readonly title = 'signup.headerTitle';
  protected override readonly phonePage = AppRoute.PhoneEnter;
  protected override readonly progress = RegistrationProgress.PhoneConfirm;

  override onChangePhoneNumber(): void {
    // Keeps the query parameters, so an invite code in the address survives the detour.
    void this.navigation.navigateBack([AppRoute.PhoneEnter], { queryParamsHandling: 'preserve' });
  }

  protected override openNextPage(): Promise<unknown> {
    // Read at the moment of leaving, and compared with the exact step that registering stores: a
    // driver at another step goes home.
    const isRegistering = ownRegisterStage(this.deviceStore)?.step === RegisterStep.PHONE_CONFIRM;
    // The invite page reads its code from the query parameters, so they have to travel along.
    return isRegistering
      ? this.navigation.navigateForward([AppRoute.Invite], { queryParamsHandling: 'preserve' })
      : this.navigation.navigateBack(AppRoute.Home);
  }
}
