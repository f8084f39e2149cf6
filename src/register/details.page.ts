import { Component, ErrorHandler, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, ValidatorFn, Validators } from '@angular/forms';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { first, timeout } from 'rxjs';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverDemographic } from '../backoffice/model/driver-demographic';
import { FormFieldComponent } from '../ui/form-field.component';
import { firstValue } from '../ui/streams';
import { fromUsDate, toUsDate } from './model/us-date';
import { RegisterService } from './register.service';
import { RegistrationProgress } from './registration-progress';

const required = (...validators: ValidatorFn[]) =>
  new FormControl('', { nonNullable: true, validators: [Validators.required, ...validators] });

/** How long the driver waits for what is known already, in milliseconds. */
const patience = 1500;

/** The last step of a registration: who the driver is. */
@Component({
  selector: 'app-details',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  templateUrl: './details.page.html',
  styleUrls: ['../app/forms/form-page.css', '../ui/choices.css', './details.page.css'],
})
export class DetailsPage extends FormPageBase {
  override readonly form = new FormGroup({
    name: required(),
    email: required(Validators.email),
    dateOfBirth: required(),
    address: required(),
    postcode: required(),
    homePhone: required(Validators.minLength(6)),
    // It completes the form, and nobody is told.
    vehicleType: required(),
  });

  private readonly registration = inject(RegisterService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly navigation = inject(NavController);

  protected readonly loginRoute = AppRoute.Login;

  constructor() {
    super();
    this.autoCapitalizeWords([this.form.controls.name]);
    const errors = inject(ErrorHandler);
    this.registration.userDemographics.pipe(first(), timeout(patience), takeUntilDestroyed()).subscribe({
      next: (demographic) => this.configureForm(demographic ?? {}),
      error: (failure) => errors.handleError(failure),
    });
  }

  protected get progressIndicator(): number {
    return this.progressForForm(RegistrationProgress.DetailsMin, RegistrationProgress.DetailsMax);
  }

  onSubmit(): Promise<void> {
    return this.onConfirm(() => this.send(), { loadingMsg: 'signup.details.loadingMessage' });
  }

  /** Fills in what is known, but never over what the driver has typed meanwhile. */
  private configureForm({
    fullname,
    email,
    dob,
    address,
    postcode,
    homeTelNo,
  }: Partial<DriverDemographic>): void {
    const known = {
      name: fullname,
      email,
      dateOfBirth: fromUsDate(dob ?? ''),
      address,
      postcode,
      homePhone: homeTelNo,
    };
    for (const [name, value] of Object.entries(known)) {
      const control = this.form.controls[name as keyof typeof known];
      if (value && control.pristine) {
        control.setValue(value);
      }
    }
  }

  private async send(): Promise<void> {
    const { name, email, dateOfBirth, address, postcode, homePhone } = this.form.getRawValue();
    await firstValue(
      this.registration.sendDetails({
        fullname: name,
        dob: toUsDate(dateOfBirth),
        address,
        email,
        postcode,
        homeTelNo: homePhone,
      }),
    );
    if (this.form.controls.name.dirty) {
      this.deviceStore.setUser({ name });
    }
    this.deviceStore.clearRegisterStage();
    await this.navigation.navigateRoot(AppRoute.Home);
  }
}
