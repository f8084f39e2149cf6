/*
 * Shows the driver's details in a form, fills it anew on each visit and sends changes to the
 * registration service. Where the details come from depends on the build: driver management's
 * record by default, or the fleet's own record, brought into the same shape, in a build for one
 * fleet. All updates go through one sending method, which compares the mobile number with the last
 * one known. An unchanged number leads back to the profile, a new one to the page that confirms
 * it. Fields the driver has edited are left alone by later readings.
 */
import { Component, computed, ErrorHandler, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, ValidatorFn, Validators } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, defer, EMPTY, filter, map, Observable, Subscription } from 'rxjs';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { InterruptibleFormPageBase } from '../app/forms/interruptible-form-page.base';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverDemographic } from '../backoffice/model/driver-demographic';
import { DriverAccountStatus } from '../backoffice/model/fleet';
import { LoggingService } from '../logging/logging.service';
import { OnboardingService } from '../onboarding/onboarding.service';
import { fromUsDate, toUsDate } from '../register/model/us-date';
import { RegisterService } from '../register/register.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { DeleteAccountModalController } from './delete-account-modal.controller';
import { demographicOf } from './model/demographic-of';

/**
 * Without validators, as for the next of kin, a field cannot make the form invalid.
 */
const field = (...validators: ValidatorFn[]) => new FormControl('', { nonNullable: true, validators });
const { required, email, minLength } = Validators;

/**
 * Each controlName has to be a key of the form below.
 */
const nextOfKin = [
  { controlName: 'kinName', text: 'profile.personalInformationPage.name' },
  { controlName: 'kinEmail', text: 'profile.personalInformationPage.email' },
  { controlName: 'kinAddress', text: 'profile.personalInformationPage.address' },
  { controlName: 'kinPostcode', text: 'profile.personalInformationPage.postcode' },
  { controlName: 'kinPhone', text: 'profile.personalInformationPage.mobileNumber' },
  { controlName: 'kinRelation', text: 'profile.personalInformationPage.relationship' },
];

/**
 * The driver's personal details. In a build for one fleet the fleet keeps them, and the driver changes only how to be
 * reached.
 */
@Component({
  selector: 'app-personal-info',
  imports: [
    FormFieldComponent,
    FormFrameComponent,
    IonItem,
    IonLabel,
    IonList,
    ReactiveFormsModule,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './personal-info.page.html',
  styleUrls: ['../app/forms/form-page.css', './profile-form.css'],
})
export class PersonalInfoPage extends InterruptibleFormPageBase {
  override readonly form = new FormGroup({
    name: field(required),
    email: field(required, email),
    dateOfBirth: field(required),
    address: field(required),
    postcode: field(required),
    mobilePhone: field(required, minLength(6)),
    homePhone: field(required, minLength(6)),
    // Only ever read.
    kinName: field(),
    kinEmail: field(),
    kinAddress: field(),
    kinPostcode: field(),
    kinPhone: field(),
    kinRelation: field(),
  });

  protected override readonly logger = inject(LoggingService).getLogger('PersonalInfoPage');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly registration = inject(RegisterService);
  private readonly onboarding = inject(OnboardingService);
  private readonly deleteAccountModal = inject(DeleteAccountModalController);
  private readonly errors = inject(ErrorHandler);
  private readonly session = toSignal(this.appState.session);
  /**
   * The reading of the current visit; there is none before the page is first entered.
   */
  private reading?: Subscription;

  protected readonly AppRoute = AppRoute;
  protected readonly nextOfKin = nextOfKin;
  /**
   * Taken once when the page is made. It decides which fields can be edited and which source fills
   * them.
   */
  protected readonly isPersonalInfoReadOnly = this.appState.isWhitelabelApp;
  protected readonly shouldShowDeleteAccount = computed(() => !!this.session()?.canDeleteDriver);

  /** The mobile number that driver management has. Another one has to be confirmed. */
  private readonly mobileTelNo = signal('');
  /**
   * A control's value and validity are no signals, so without the call to formEvents() this would
   * keep its first result while the driver types.
   */
  protected readonly canUpdateMobilePhone = computed(() => {
    this.formEvents();
    return this.requiresAConfirmation && this.form.controls.mobilePhone.valid;
  });

  constructor() {
    super();
    this.autoCapitalizeWords([this.form.controls.name]);
    if (this.isPersonalInfoReadOnly) {
      const { email, mobilePhone } = this.form.controls;
      // The order matters: disabling the group disables all its controls, so the two exceptions
      // are enabled afterwards. Disabled controls are left out of the group's validity, so an
      // empty address from the fleet does not block the form.
      this.form.disable();
      email.enable();
      mobilePhone.enable();
    }
  }

  /**
   * The texts are compared as they stand, so a different spacing counts as another number. Before
   * anything is read both sides are empty and nothing needs confirming.
   */
  private get requiresAConfirmation(): boolean {
    return this.form.controls.mobilePhone.value !== this.mobileTelNo();
  }

  override ionViewWillEnter(): void {
    super.ionViewWillEnter();
    // Ionic can keep a page alive beneath others, so the details are read on entering and not in
    // the constructor.
    const details = this.isPersonalInfoReadOnly ? this.readFleetRecord() : this.registration.userDemographics;
    this.reading = details.subscribe({
      next: (demographic) => this.configureForm(demographic ?? {}),
      error: (failure: unknown) => this.errors.handleError(failure),
    });
  }

  override ionViewWillLeave(): void {
    super.ionViewWillLeave();
    // An answer that comes after the page is left no longer fills the form, and the next visit
    // does not end up with two readings at once.
    this.reading?.unsubscribe();
  }

  updateEmail(): Promise<void> {
    return this.send({ email: this.form.controls.email.value });
  }

  async updateMobilePhone(): Promise<void> {
    // Tapping the button with the number unchanged sends nothing.
    if (this.requiresAConfirmation) {
      await this.send({ mobileTelNo: this.form.controls.mobilePhone.value });
    }
  }

  updatePersonalInfo(): Promise<void> {
    // The form holds dates as a date input does, so '1985-03-02' is turned into '03/02/1985' for
    // sending.
    const { name, dateOfBirth, address, email, postcode, homePhone, mobilePhone } = this.form.getRawValue();
    return this.send({
      fullname: name,
      dob: toUsDate(dateOfBirth),
      address,
      email,
      postcode,
      homeTelNo: homePhone,
      mobileTelNo: mobilePhone,
    });
  }

  protected changePassword(): void {
    void this.navigation.navigateForward(AppRoute.ChangePassword);
  }

  protected onDeleteAccount(): void {
    void this.deleteAccountModal.present();
  }

  private async send(details: Partial<DriverDemographic>): Promise<void> {
    // Details without a mobile number fall back to the known one, so an update of the email alone
    // is not taken for a new number.
    const { fullname, mobileTelNo = this.mobileTelNo() } = details;
    const isNewNumber = mobileTelNo !== this.mobileTelNo();
    await this.onConfirm(() => this.registration.sendDetails(details), {
      loadingMsg: 'profile.personalInformationPage.loadingMessage',
      onSuccess: () => {
        // The device may hold another form of the name than driver management does. 'Alex' is not
        // replaced by 'Alex Morgan' just because the form was saved; the driver must have edited
        // the name.
        if (fullname && this.form.controls.name.dirty) {
          this.deviceStore.setUser({ name: fullname });
        }
        if (!isNewNumber) {
          return this.goBack(AppRoute.Profile);
        }
        // From here on the sent number is the known one, so coming back to this page does not ask
        // for it again. Being pristine, the field can be filled by a later reading. This and the
        // new status are set even if the page was left before the answer came.
        this.mobileTelNo.set(mobileTelNo);
        this.form.controls.mobilePhone.markAsPristine();
        this.appState.setSession({ driverStatus: DriverAccountStatus.REGISTERED });
        return this.goForward(AppRoute.ConfirmUpdate);
      },
    });
  }

  /** Fills in what is known, but never over what the driver has typed. */
  private configureForm(demographic: DriverDemographic): void {
    const { fullname, email, dob, address, postcode, mobileTelNo, homeTelNo, nextOfKin } = demographic;
    // The keys are names of form controls, which the loop below relies on when it looks the
    // controls up.
    const known = {
      name: fullname,
      email,
      dateOfBirth: fromUsDate(dob ?? ''),
      address,
      postcode,
      mobilePhone: mobileTelNo,
      homePhone: homeTelNo,
      kinName: nextOfKin?.name,
      kinEmail: nextOfKin?.email,
      kinAddress: nextOfKin?.address?.address,
      kinPostcode: nextOfKin?.address?.postcode,
      kinPhone: nextOfKin?.phone,
      kinRelation: nextOfKin?.relationship,
    };
    for (const [name, value] of Object.entries(known)) {
      const control = this.form.controls[name as keyof typeof known];
      // An address that is no longer good is taken away.
      if (control.pristine && (value || name === 'email')) {
        control.setValue(value ?? '');
      }
    }
    // A record without a mobile number keeps the last known one, against which a new number is
    // recognised.
    this.mobileTelNo.update((last) => mobileTelNo || last);
  }

  /** Without it, the fields stay as they are. */
  private readFleetRecord(): Observable<DriverDemographic> {
    // defer looks up the session on subscribing. Without a session the stream completes with no
    // value and the form is not touched.
    return defer(() => {
      const session = this.appState.session.value;
      return session ? this.onboarding.getDriver(session, false) : EMPTY;
    }).pipe(
      filter((driver) => !!driver),
      map(demographicOf),
      catchError((failure: unknown) => {
        // A failure ends as a warning in the log and an empty stream, so it does not reach the
        // error handler that the subscription in ionViewWillEnter names.
        this.logger.warn('readFleetRecord', failure);
        return EMPTY;
      }),
    );
  }
}
