import { Directive, ElementRef, inject, viewChild } from '@angular/core';
import type { ViewDidEnter, ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { NavController } from '@ionic/angular/nav-controller';

import { FormPageBase } from '../app/forms/form-page-base';
import { DeviceStoreService } from '../app/state/device-store.service';
import { injectAccountPhone } from './account-phone';
import { RegisterService } from './register.service';
import { ResendCodeComponent } from './resend-code.component';

/** A page on which the driver types the code that was sent to the phone number of a registration. */
@Directive()
export abstract class CodeFormPageBase
  extends FormPageBase
  implements ViewWillEnter, ViewDidEnter, ViewWillLeave
{
  protected readonly registration = inject(RegisterService);
  protected readonly deviceStore = inject(DeviceStoreService);
  protected readonly navigation = inject(NavController);
  protected readonly phoneNumber = injectAccountPhone();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly resendCode = viewChild.required(ResendCodeComponent);

  ionViewWillEnter(): void {
    this.resendCode().startCountdown();
  }

  /** Where the keyboard offers the code as soon as the SMS comes. */
  ionViewDidEnter(): void {
    if (this.form.pristine) {
      this.element.nativeElement.querySelector('input')?.focus();
    }
  }

  ionViewWillLeave(): void {
    this.resendCode().stopCountdown();
  }
}
