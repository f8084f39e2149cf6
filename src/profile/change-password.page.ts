/*
 * Three password fields are checked in a chain, the new password against the current one and the
 * confirmation against the new one, and the first two are sent to the registration service.
 * Validators built with the form do the comparing, while subscriptions in the constructor repeat a
 * check when the field before it changes. The hints under the fields are worked out from the
 * errors these checks leave behind. Once the change has succeeded, the password kept on the device
 * is replaced if the driver has it remembered, and the page goes back to the personal details.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, ValidatorFn, Validators } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { InterruptibleFormPageBase } from '../app/forms/interruptible-form-page.base';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LoggingService } from '../logging/logging.service';
import { RegisterService } from '../register/register.service';
import { FormFieldComponent } from '../ui/form-field.component';

/**
 * Extra validators are added to the two common ones, so 'short' with its five characters fails
 * before any comparison matters, and 'secret1' passes. With nonNullable the value is typed as a
 * plain string, which lets it go into the request without a null check.
 */
const password = (...validators: ValidatorFn[]) =>
  new FormControl('', {
    nonNullable: true,
    validators: [Validators.required, Validators.minLength(6), ...validators],
  });

/** What is said of a new password that does not fit the field before it. */
const misfits = {
  newPassword: 'profile.personalInformationPage.changePasswordPage.validation.newPassword',
  confirmNewPassword: 'profile.personalInformationPage.changePasswordPage.validation.confirmPassword',
};

@Component({
  selector: 'app-change-password',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  template: `
    <form [formGroup]="form">
      <app-form-frame
        title="profile.personalInformationPage.changePasswordPage.header"
        [defaultBackRoute]="personalInfo"
        action="common.save"
        [isFormValid]="isFormValid()"
        (actionTapped)="onSave()"
      >
        <h2>{{ 'profile.personalInformationPage.changePasswordPage.password' | translate }}</h2>
        <!-- Tells a password manager whose password this is. -->
        <input type="text" autocomplete="username" hidden [value]="deviceStore.user.value?.phoneNo" />
        <app-form-field
          controlName="currentPassword"
          type="password"
          autocomplete="current-password"
          [placeholder]="'profile.personalInformationPage.changePasswordPage.oldPassword' | translate"
          hint="login.passwordHint"
        />
        <app-form-field
          controlName="newPassword"
          type="password"
          autocomplete="new-password"
          [placeholder]="'profile.personalInformationPage.changePasswordPage.newPassword' | translate"
          [hint]="hintOf('newPassword')"
        />
        <app-form-field
          controlName="confirmNewPassword"
          type="password"
          autocomplete="new-password"
          [placeholder]="'profile.personalInformationPage.changePasswordPage.confirmNewPassword' | translate"
          [hint]="hintOf('confirmNewPassword')"
        />
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
        }
      </app-form-frame>
    </form>
  `,
  styleUrls: ['../app/forms/form-page.css', '../ui/hint.css', './profile-form.css'],
})
export class ChangePasswordPage extends InterruptibleFormPageBase {
  /**
   * The validators are given the other field by name: this.form is not assigned until the whole
   * group has been built, so there is no control to hand over yet.
   */
  override readonly form = new FormGroup({
    currentPassword: password(),
    newPassword: password(this.doesNotMatchValueFrom('currentPassword')),
    confirmNewPassword: password(this.matchesValueFrom('newPassword')),
  });

  protected override readonly logger = inject(LoggingService).getLogger('ChangePasswordPage');
  protected readonly deviceStore = inject(DeviceStoreService);
  private readonly registration = inject(RegisterService);

  protected readonly personalInfo = AppRoute.PersonalInfo;

  constructor() {
    super();
    // The form's field initialiser runs right after super(), so the controls exist here. The
    // constructor is also an injection context, which takeUntilDestroyed() needs when called
    // without an argument.
    const { currentPassword, newPassword, confirmNewPassword } = this.form.controls;
    // Each is checked against the one before it, and that again when it changes.
    currentPassword.valueChanges
      .pipe(takeUntilDestroyed())
      .subscribe(() => newPassword.updateValueAndValidity());
    // Checking newPassword again makes it emit as well, so a change of the current password
    // travels on to the confirmation. The chain runs one way and cannot loop.
    newPassword.valueChanges
      .pipe(takeUntilDestroyed())
      .subscribe(() => confirmNewPassword.updateValueAndValidity());
  }

  onSave(): Promise<void> {
    // This and the passwords are read before the request starts, so what is stored on success is
    // the password that was sent, whatever happens to the form meanwhile.
    const isRemembered = this.deviceStore.rememberUserPassword.value;
    const { currentPassword, newPassword } = this.form.getRawValue();
    return this.onConfirm(() => this.registration.changePassword(currentPassword, newPassword), {
      loadingMsg: 'profile.personalInformationPage.changePasswordPage.loadingMessage',
      onSuccess: () => {
        // A driver who has nothing remembered keeps nothing stored. When the request is refused
        // this callback does not run and the old password stays.
        if (isRemembered) {
          this.deviceStore.setStoredPassword(newPassword);
        }
        return this.goBack(this.personalInfo);
      },
    });
  }

  /** The key of what is wrong with the field, once the driver has left it. */
  protected hintOf(name: 'newPassword' | 'confirmNewPassword'): string {
    // A control's errors are no signal, so reading them would not make the view render again; this
    // call ties the hint to the form's events.
    this.formEvents();
    // Errors are null on a valid control, hence the empty object. A password that is merely too
    // short lacks this key and gets the general hint.
    const doesNotFit = 'isMatching' in (this.form.controls[name].errors ?? {});
    return doesNotFit ? misfits[name] : 'login.passwordHint';
  }
}
