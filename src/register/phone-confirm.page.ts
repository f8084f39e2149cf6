import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { ownRegisterStage } from '../app/state/own-register-stage';
import { RegisterStep } from '../app/state/stored-records';
import { LoggingService } from '../logging/logging.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { firstValue } from '../ui/streams';
import { CodeFormPageBase } from './code-form-page.base';
import { DEFAULT_VERIFY_ATTEMPTS } from './register.service';
import { RegistrationProgress } from './registration-progress';
import { ResendCodeComponent } from './resend-code.component';

/** Confirms the phone number in builds for all fleets: of a registration, or after a change of the number. */
@Component({
  selector: 'app-phone-confirm',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, ResendCodeComponent, TranslatePipe],
  template: `
    <form [formGroup]="form">
      <app-form-frame
        title="signup.headerTitle"
        [defaultBackRoute]="phonePage"
        [progress]="progress"
        action="common.confirm"
        [isFormValid]="isFormValid()"
        (actionTapped)="onCodeSubmitted()"
      >
        @if (phoneNumber(); as number) {
          <p class="note">
            {{ 'signup.phone.sentToNumberPrefix' | translate }} <strong>{{ number }}</strong>
          </p>
        }
        <app-form-field
          controlName="confirmationCode"
          type="tel"
          autocomplete="one-time-code"
          [maxlength]="4"
          [placeholder]="'signup.phone.confirmationCodeLabel' | translate"
        />
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
        }
        <p class="resend">{{ 'signup.phone.noCodeInfo' | translate }} <app-resend-code /></p>
        @if (shouldShowVerifyAttemptsRemain()) {
          <p>
            {{ 'signup.phone.attemptsRemaining' | translate }} <strong>{{ verifyAttemptsRemain() }}</strong>
            {{ 'signup.phone.attemptsRemaining2' | translate }}
          </p>
        }
        @if (phoneNumber()) {
          <button type="button" class="link" (click)="onChangePhoneNumber()">
            {{ 'signup.phone.changeNumberLabel' | translate }}
          </button>
        }
      </app-form-frame>
    </form>
  `,
  styleUrls: [
    '../login/login-form.css',
    '../app/forms/form-page.css',
    '../ui/hint.css',
    './phone-confirm.page.css',
  ],
})
export class PhoneConfirmPage extends CodeFormPageBase {
  override readonly form = new FormGroup({
    confirmationCode: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.pattern('[0-9]{4}')],
    }),
  });

  protected override readonly logger = inject(LoggingService).getLogger('PhoneConfirmPage');
  protected readonly phonePage = AppRoute.PhoneEnter;
  protected readonly progress = RegistrationProgress.PhoneConfirm;

  private readonly session = toSignal(inject(AppStateService).session, { requireSync: true });
  protected readonly verifyAttemptsRemain = computed(
    () => this.session()?.verifyAttemptsRemain || DEFAULT_VERIFY_ATTEMPTS,
  );
  protected readonly shouldShowVerifyAttemptsRemain = computed(() => this.verifyAttemptsRemain() <= 3);

  onCodeSubmitted(): Promise<void> {
    return this.onConfirm(() => this.verify(), { loadingMsg: 'signup.phone.verifyPhoneCodeLoader' });
  }

  onChangePhoneNumber(): void {
    void this.navigation.navigateBack([AppRoute.PhoneEnter], { queryParamsHandling: 'preserve' });
  }

  private async verify(): Promise<unknown> {
    const refusal = await firstValue(this.registration.verify(this.form.getRawValue().confirmationCode));
    if (!refusal) {
      const isRegistering = ownRegisterStage(this.deviceStore)?.step === RegisterStep.PHONE_CONFIRM;
      await (isRegistering
        ? this.navigation.navigateForward([AppRoute.Invite], { queryParamsHandling: 'preserve' })
        : this.navigation.navigateBack(AppRoute.Home));
    }
    return refusal;
  }
}
