import { computed, Directive, ElementRef, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter } from '@ionic/angular';

import { InterruptibleFormPageBase } from '../app/forms/interruptible-form-page.base';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { ErrorIndication } from '../backoffice/map-handled-error';
import { firstValue } from '../ui/streams';
import { injectAccountPhone } from './account-phone';
import { keepPhoneNumber } from './keep-phone-number';
import { RegisterService } from './register.service';
import { ResendCodeComponent } from './resend-code.component';

/** A page on which the driver types the code that was sent to the phone number of a registration. */
@Directive()
export abstract class CodeFormPageBase extends InterruptibleFormPageBase implements ViewDidEnter {
  protected readonly registration = inject(RegisterService);
  protected readonly deviceStore = inject(DeviceStoreService);
  protected readonly appState = inject(AppStateService);
  protected readonly session = toSignal(this.appState.session, { requireSync: true });
  private readonly accountPhone = injectAccountPhone();
  /** A changed one may be confirmed before driver management has told it. */
  protected readonly phoneNumber = computed(() => this.session()?.changedPhoneNumber ?? this.accountPhone());

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly resendCode = viewChild.required(ResendCodeComponent);

  override ionViewWillEnter(): void {
    super.ionViewWillEnter();
    this.resendCode().startCountdown();
  }

  /** Where the keyboard offers the code as soon as the SMS comes. */
  ionViewDidEnter(): void {
    if (this.form.pristine) {
      this.element.nativeElement.querySelector('input')?.focus();
    }
  }

  override ionViewWillLeave(): void {
    super.ionViewWillLeave();
    this.resendCode().stopCountdown();
  }

  /** Gives the server's refusal of the code, if any. */
  protected async verify(code: string): Promise<ErrorIndication | undefined> {
    const refusal = await firstValue(this.registration.verify(code));
    const phoneNumber = this.phoneNumber();
    if (!refusal && phoneNumber) {
      keepPhoneNumber(this.deviceStore, phoneNumber);
    }
    return refusal;
  }
}
