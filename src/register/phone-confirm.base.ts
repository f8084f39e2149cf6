import { computed, Directive } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';

import type { AppRoute } from '../app/routing/app-route';
import { CodeFormPageBase } from './code-form-page.base';
import { DEFAULT_VERIFY_ATTEMPTS } from './register.service';

/** Takes the code in one field. The pages share `phone-confirm.page.html`. */
@Directive()
export abstract class PhoneConfirmBase extends CodeFormPageBase {
  override readonly form = new FormGroup({
    confirmationCode: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.pattern('[0-9]{4}')],
    }),
  });

  /** The key of its text. */
  protected abstract readonly title: string;
  /** Where the driver corrects the number. */
  protected abstract readonly phonePage: AppRoute;
  /** From 0 to 1 in a registration, which also counts the attempts and makes the driver wait for a new code. */
  protected readonly progress?: number;

  protected readonly verifyAttemptsRemain = computed(
    () => this.session()?.verifyAttemptsRemain || DEFAULT_VERIFY_ATTEMPTS,
  );
  protected readonly shouldShowVerifyAttemptsRemain = computed(
    () => this.progress !== undefined && this.verifyAttemptsRemain() <= 3,
  );

  onCodeSubmitted(): Promise<void> {
    return this.onConfirm(() => this.confirm(), { loadingMsg: 'signup.phone.verifyPhoneCodeLoader' });
  }

  abstract onChangePhoneNumber(): void;

  protected abstract openNextPage(): Promise<unknown>;

  private async confirm(): Promise<unknown> {
    const refusal = await this.verify(this.form.getRawValue().confirmationCode);
    if (!refusal) {
      await this.openNextPage();
    }
    return refusal;
  }
}
