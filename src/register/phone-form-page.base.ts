import { Directive, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, Validators } from '@angular/forms';
import { NavController } from '@ionic/angular/nav-controller';

import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { RegisterStep } from '../app/state/stored-records';
import { phoneNumber } from '../login/model/phone-number';
import { firstValue } from '../ui/streams';
import { keepPhoneNumber } from './keep-phone-number';
import { RegisterService } from './register.service';

/**
 * Where a registration begins: the driver gives a phone number and a password. Who comes back here is logged in by
 * then, and only corrects the phone number.
 */
@Directive()
export abstract class PhoneFormPageBase extends FormPageBase {
  protected readonly phone = new FormControl('', {
    nonNullable: true,
    // Another phone must take it for a login.
    validators: [Validators.required, Validators.pattern(phoneNumber)],
  });
  protected readonly password = new FormControl('', {
    nonNullable: true,
    validators: [Validators.required, Validators.minLength(6)],
  });

  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly registration = inject(RegisterService);
  private readonly navigation = inject(NavController);

  protected readonly isLoggedIn = toSignal(this.appState.isLoggedOn, { requireSync: true });

  protected abstract readonly codePage: AppRoute;

  /** For the constructor of a page: these are for newcomers, and count for nobody else. */
  protected keepForNewcomers(...passwords: readonly FormControl[]): void {
    this.appState.isLoggedOn.pipe(takeUntilDestroyed()).subscribe((isLoggedOn) => {
      for (const password of passwords) {
        if (isLoggedOn) {
          password.disable();
        } else {
          password.enable();
        }
      }
    });
  }

  /** Has a code sent to the phone number and opens the page that asks for it; gives the server's refusal, if any. */
  protected async sendPhone(): Promise<unknown> {
    // A registration logs the driver in, so this is decided before.
    const refusal = await (this.appState.isLoggedOn.value ? this.changeNumber() : this.register());
    if (!refusal) {
      await this.navigation.navigateForward([this.codePage], { queryParamsHandling: 'preserve' });
    }
    return refusal;
  }

  private async register(): Promise<unknown> {
    const refusal = await firstValue(this.registration.register(this.phone.value, this.password.value));
    if (!refusal) {
      const userId = this.deviceStore.user.value?.id ?? null;
      this.deviceStore.setRegisterStage({ userId, step: RegisterStep.PHONE_CONFIRM });
    }
    return refusal;
  }

  private async changeNumber(): Promise<void> {
    const mobileTelNo = this.phone.value;
    await firstValue(this.registration.sendDetails({ mobileTelNo }));
    keepPhoneNumber(this.deviceStore, mobileTelNo);
  }
}
