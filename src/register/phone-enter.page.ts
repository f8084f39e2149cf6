/*
 * Collects a phone number, and a password from those not logged in, then has a code sent and opens
 * the page that asks for it. The controls and the sending come from the base class, which
 * registers a newcomer but only changes the number of a driver who is logged in. The login state
 * also governs whether the password field is shown and whether it counts.
 */
import { Component, inject } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { AppRoute } from '../app/routing/app-route';
import { LoggingService } from '../logging/logging.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { PhoneFormPageBase } from './phone-form-page.base';
import { RegistrationProgress } from './registration-progress';

/** The first step of a registration in builds for all fleets. */
@Component({
  selector: 'app-phone-enter',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  template: `
    <form [formGroup]="form">
      <app-form-frame
        title="signup.headerTitle"
        [defaultBackRoute]="loginRoute"
        [progress]="progress"
        action="signup.phone.receiveCodeButton"
        [isFormValid]="isFormValid()"
        (actionTapped)="onPhoneEntered()"
      >
        <p class="note">{{ 'signup.phone.phoneInfo' | translate }}</p>
        <app-form-field
          controlName="phone"
          type="tel"
          autocomplete="tel"
          [placeholder]="'signup.phone.phoneLabel' | translate"
          hint="signup.phone.phoneHint"
        />
        @if (!isLoggedIn()) {
          <app-form-field
            controlName="password"
            type="password"
            autocomplete="new-password"
            [placeholder]="'signup.phone.passwordLabel' | translate"
            hint="login.passwordHint"
          />
        }
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
        }
      </app-form-frame>
    </form>
  `,
  styleUrls: ['../app/forms/form-page.css', '../ui/hint.css'],
})
export class PhoneEnterPage extends PhoneFormPageBase {
  /**
   * The group holds the base class's own control objects, so sendPhone reads what is typed here.
   */
  override readonly form = new FormGroup({ phone: this.phone, password: this.password });

  protected override readonly logger = inject(LoggingService).getLogger('PhoneEnterPage');
  protected override readonly codePage = AppRoute.PhoneConfirm;
  protected readonly loginRoute = AppRoute.Login;
  protected readonly progress = RegistrationProgress.PhoneEnter;

  constructor() {
    super();
    // Has to run in the constructor, since takeUntilDestroyed without an argument needs an
    // injection context. A disabled password no longer counts towards the form's validity, so a
    // logged-in driver can submit the phone number alone.
    this.keepForNewcomers(this.password);
  }

  onPhoneEntered(): Promise<void> {
    return this.onConfirm(() => this.sendPhone());
  }
}
