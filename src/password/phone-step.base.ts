import { Directive, inject } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { NavController } from '@ionic/angular/nav-controller';

import { FormPageBase } from '../app/forms/form-page-base';
import type { AppRoute } from '../app/routing/app-route';
import {
  DriverManagementErrorHandling,
  DriverManagementResult,
} from '../backoffice/driver-management-result';
import { RegisterService } from '../register/register.service';
import { firstValue } from '../ui/streams';

/**
 * The first step to a new password: a code is sent to the driver's phone number. What one step learns, the next one
 * finds in its address.
 */
@Directive()
export abstract class PhoneStepBase extends FormPageBase {
  override readonly form = new FormGroup({
    phone: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.minLength(6)],
    }),
  });

  protected readonly navigation = inject(NavController);
  private readonly registration = inject(RegisterService);
  private readonly errors = inject(DriverManagementErrorHandling);

  protected abstract readonly codePage: AppRoute;

  onLoginSubmitted(): Promise<void> {
    return this.onConfirm(() => this.requestCode(), { loadingMsg: 'resetPassword.requestingCodeLoader' });
  }

  private async requestCode(): Promise<unknown> {
    const number = this.form.getRawValue().phone;
    const refusal = await firstValue(this.registration.requestVerifyCode(number));
    const isLastCodeValid = refusal?.code === DriverManagementResult.VERIFY_CODE_STILL_VALID;
    if (refusal && !isLastCodeValid) {
      return refusal;
    }
    await this.navigation.navigateForward([this.codePage, number]);
    if (refusal) {
      const text = await firstValue(this.errors.messageOf(refusal.code, { number }));
      await this.alerts.show({ message: { text } });
    }
    return undefined;
  }
}
