/*
 * Takes a phone number and a password typed twice, and offers the way to the login instead. The
 * form joins controls of the base class with one of its own and checks the two passwords against
 * each other. Submitting hands sendPhone() to onConfirm, and a failure comes back to showFailure,
 * which turns it into an alert.
 */
import { Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, ValidatorFn, Validators } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../app/routing/app-route';
import { DriverManagementErrorHandling } from '../backoffice/driver-management-result';
import { isHandledError } from '../backoffice/map-handled-error';
import { LoggingService } from '../logging/logging.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { firstValue } from '../ui/streams';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { PhoneFormPageBase } from './phone-form-page.base';
import { SignupCardComponent } from './signup-card.component';

/**
 * Reports a mismatch only when both are filled; an empty one is left to the required rule. The
 * value of a group leaves out disabled controls, so either may be undefined.
 */
const passwordMatchValidator: ValidatorFn = ({ value }) => {
  const { password, repeatPassword } = value as Partial<Record<string, string>>;
  return password && repeatPassword && password !== repeatPassword ? { passwordMismatch: true } : null;
};

/** The first page that a driver sees of a build for one fleet. */
@Component({
  selector: 'app-signup',
  imports: [
    FormFieldComponent,
    IonContent,
    ReactiveFormsModule,
    SignupCardComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './welcome.page.html',
  styleUrls: ['../login/login-form.css', '../ui/hint.css', './welcome.page.css'],
})
export class WelcomePage extends PhoneFormPageBase {
  private readonly repeatPassword = new FormControl('', {
    nonNullable: true,
    validators: [Validators.required],
  });
  override readonly form = new FormGroup(
    { phone: this.phone, password: this.password, repeatPassword: this.repeatPassword },
    { validators: [passwordMatchValidator] },
  );

  protected override readonly logger = inject(LoggingService).getLogger('WelcomePage');
  protected override readonly codePage = AppRoute.NewUiPhoneVerification;
  private readonly errors = inject(DriverManagementErrorHandling);
  private readonly navController = inject(NavController);

  constructor() {
    super();
    // Has to wait until super() has returned, because the fields of this class are set only then.
    this.keepForNewcomers(this.password, this.repeatPassword);
  }

  onPhoneEntered(): Promise<void> {
    return this.onConfirm(() => this.sendPhone(), { onError: (failure) => this.showFailure(failure) });
  }

  protected loginTapped(): void {
    void this.navController.navigateForward(AppRoute.NewUiLogin);
  }

  protected hasMismatch(): boolean {
    // Whether a control is touched or has errors is no signal, so the form's events are read here
    // to go with them.
    this.formEvents();
    // Waits until both fields have been left, so that no mismatch shows while the second is still
    // being typed.
    return this.form.hasError('passwordMismatch') && this.password.touched && this.repeatPassword.touched;
  }

  private async showFailure(failure: unknown): Promise<void> {
    // A handled error has a code with a text of its own, into which the number is filled. Anything
    // else gets the general reason.
    const message = isHandledError(failure)
      ? { text: await firstValue(this.errors.messageOf(failure.code, { number: this.phone.value })) }
      : await this.getErrorReason(failure);
    await this.alerts.show({ message });
  }
}
