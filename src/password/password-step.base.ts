import { Directive, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';

import { FormPageBase } from '../app/forms/form-page-base';
import { DeviceStoreService } from '../app/state/device-store.service';
import { RegisterService } from '../register/register.service';
import { firstValue } from '../ui/streams';

/** The last step to a new password, which also logs the driver in. */
@Directive()
export abstract class PasswordStepBase extends FormPageBase {
  override readonly form = new FormGroup({
    password: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.minLength(6)],
    }),
    confirm: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.minLength(6), this.matchesValueFrom('password')],
    }),
  });

  protected readonly userNumber: string;
  protected readonly navigation = inject(NavController);
  private readonly verifyCode: string;
  private readonly registration = inject(RegisterService);
  private readonly deviceStore = inject(DeviceStoreService);

  constructor() {
    super();
    const { paramMap } = inject(ActivatedRoute).snapshot;
    this.userNumber = paramMap.get('phone') ?? '';
    this.verifyCode = paramMap.get('code') ?? '';
    const { password, confirm } = this.form.controls;
    password.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => confirm.updateValueAndValidity());
  }

  onPasswordSubmitted(): Promise<void> {
    return this.onConfirm(() => this.changePassword(), { loadingMsg: 'signup.phone.verifyPhoneCodeLoader' });
  }

  /** Leads the driver on, who is logged in. */
  protected abstract openNextPage(): Promise<unknown>;

  /** The key of what is wrong with the repeated password, once the driver has left it. */
  protected confirmHint(): string {
    this.formEvents();
    const isMismatch = 'isMatching' in (this.form.controls.confirm.errors ?? {});
    return isMismatch ? 'resetPassword.validation.confirmPassword' : 'login.passwordHint';
  }

  private async changePassword(): Promise<unknown> {
    const { password } = this.form.getRawValue();
    const refusal = await firstValue(
      this.registration.sendNewPassword(this.userNumber, this.verifyCode, password),
    );
    if (!refusal) {
      // Of this driver: the login has made the phone forget that of any other.
      if (this.deviceStore.rememberUserPassword.value) {
        this.deviceStore.setStoredPassword(password);
      }
      await this.openNextPage();
    }
    return refusal;
  }
}
