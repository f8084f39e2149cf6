/*
 * Sends the typed code together with the phone number from the route, and goes on to the password
 * page if nothing is refused. Subclasses supply that page and the template; the form and the
 * sending are shared.
 */
import { Directive, inject } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';

import { FormPageBase } from '../app/forms/form-page-base';
import type { AppRoute } from '../app/routing/app-route';
import { RegisterService } from '../register/register.service';
import { firstValue } from '../ui/streams';

/** The second step to a new password: the driver types the code. */
@Directive()
export abstract class CodeStepBase extends FormPageBase {
  override readonly form = new FormGroup({
    verifyCode: new FormControl('', { nonNullable: true, validators: [Validators.required] }),
  });

  /**
   * Read once, when the page is created; empty if the route has no such parameter.
   */
  protected readonly phoneNumber = inject(ActivatedRoute).snapshot.paramMap.get('phone') ?? '';
  protected readonly navigation = inject(NavController);
  private readonly registration = inject(RegisterService);

  protected abstract readonly passwordPage: AppRoute;

  onCodeSubmitted(): Promise<void> {
    return this.onConfirm(() => this.sendCode(), { loadingMsg: 'resetPassword.verifyingCodeLoader' });
  }

  private async sendCode(): Promise<unknown> {
    const { verifyCode } = this.form.getRawValue();
    const refusal = await firstValue(this.registration.sendVerifyCode(this.phoneNumber, verifyCode));
    // A refusal skips the navigation and is handed back to `onConfirm`. The code travels on in the
    // route, so the password page can be given both values.
    if (!refusal) {
      await this.navigation.navigateForward([this.passwordPage, this.phoneNumber, verifyCode]);
    }
    return refusal;
  }
}
