import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, ValidatorFn, Validators } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import type { Session } from '../app/state/session';
import { DocumentCaptureService } from '../documents/document-capture.service';
import { DocumentFile, DocumentFileType } from '../documents/model/driver-document';
import { RegisterService } from '../register/register.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { firstValue } from '../ui/streams';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { TolvexSelectFieldComponent } from '../ui/tolvex-select-field.component';
import { DriverPhotoComponent } from './driver-photo.component';
import { HomeAddressSearch } from './home-address-search';
import type { OnboardingDriver } from './model/onboarding-driver';
import { OnboardingFormPage } from './onboarding-form-page.base';
import { OnboardingFrameComponent } from './onboarding-frame.component';

const text = () => new FormControl('', { nonNullable: true });

/** Who a new driver is. It asks for what the fleet wants to know. */
@Component({
  selector: 'app-personal-details',
  imports: [
    DriverPhotoComponent,
    FormFieldComponent,
    OnboardingFrameComponent,
    ReactiveFormsModule,
    TolvexButtonComponent,
    TolvexSelectFieldComponent,
    TranslatePipe,
  ],
  providers: [HomeAddressSearch],
  templateUrl: './personal-details.page.html',
  styleUrls: ['../app/forms/form-page.css', './onboarding-form.css', './personal-details.page.css'],
})
export class PersonalDetailsPage extends OnboardingFormPage {
  override readonly form = new FormGroup({
    /** The photo as base64 JPEG text. */
    driverImage: text(),
    fullName: text(),
    email: text(),
    dob: text(),
    disabilities: text(),
    houseNo: text(),
    postcode: text(),
    addressSelector: text(),
    kinFullName: text(),
    kinRelation: text(),
    kinAddress: text(),
    kinPostcode: text(),
    kinEmail: text(),
    kinPhone: text(),
  });

  private readonly capture = inject(DocumentCaptureService);
  private readonly registration = inject(RegisterService);
  /** What was found for a draft is part of it. */
  protected readonly search = this.drafts.read<HomeAddressSearch>('home') ?? inject(HomeAddressSearch);

  protected readonly onboardingDriver = signal(this.appState.onboardingDriver.value);

  constructor() {
    super();
    const driver = this.onboardingDriver();
    if (driver) {
      this.populateForm(driver);
      this.setFormValidators(driver);
    }
    this.keepDraft('personal');
    this.drafts.keep('home', this.search);
    if (!this.search.selectedAddress) {
      // The draft may have outlived what was found for it.
      this.form.controls.addressSelector.setValue('');
    }
    this.form.controls.addressSelector.valueChanges
      .pipe(takeUntilDestroyed())
      .subscribe((address) => void this.onAddressSelected(address));
  }

  protected shouldEnableSubmitBtn(): boolean {
    return this.isFormValid() && this.form.dirty;
  }

  protected canLookUp(): boolean {
    this.formEvents();
    const { houseNo, postcode } = this.form.getRawValue();
    return houseNo.trim() !== '' && postcode.trim() !== '';
  }

  protected isPhotoMissing(): boolean {
    this.formEvents();
    const { invalid, touched } = this.form.controls.driverImage;
    return invalid && touched;
  }

  protected async uploadDriverImage(): Promise<void> {
    try {
      const file = await this.capture.selectDocument(1, [], true);
      if (file.fileType !== DocumentFileType.IMAGE || file.mediaType !== 'image/jpeg') {
        await this.alerts.show({
          message: { key: 'error.invalidImageFormat', params: { fileType: 'JPEG' } },
        });
        return;
      }
      await this.alerts.whileLoading('signup.onboarding.loadingMessages.imageProcessing', () =>
        this.onFileSelected(file),
      );
    } catch (error) {
      await this.alerts.show({ message: await this.getErrorReason(error) });
    }
  }

  protected async searchForAddress(): Promise<void> {
    if (this.canLookUp()) {
      const { houseNo, postcode } = this.form.getRawValue();
      this.form.controls.addressSelector.setValue('');
      await this.search.searchForAddress(houseNo, postcode);
    }
  }

  protected async onSubmit(): Promise<void> {
    if (this.form.dirty) {
      await this.submit((session) => this.save(session));
    }
  }

  private async onFileSelected({ filePath }: DocumentFile): Promise<void> {
    const { errorCode, mugshot } = await firstValue(
      this.onboarding.rescaleImage(this.session, withoutPrefix(filePath)),
    );
    if (errorCode !== 0 || !mugshot) {
      throw this.failure('error.generic');
    }
    this.form.controls.driverImage.setValue(withoutPrefix(mugshot));
    // A new photo alone is worth sending.
    this.form.controls.driverImage.markAsDirty();
  }

  private async onAddressSelected(address: string): Promise<void> {
    if (address && !(await this.search.choose(address))) {
      this.form.controls.addressSelector.setValue('', { emitEvent: false });
    }
  }

  private populateForm({ fullName, email, dob, disabilities, mugshot, nextOfKinObj: kin }: OnboardingDriver) {
    this.form.patchValue({
      driverImage: withoutPrefix(mugshot ?? ''),
      fullName: fullName ?? '',
      email: email ?? '',
      dob: dob?.split('T')[0] ?? '',
      disabilities: disabilities ?? '',
      kinFullName: kin?.name ?? '',
      kinRelation: kin?.relationship ?? '',
      kinAddress: kin?.address?.address ?? '',
      kinPostcode: kin?.address?.postcode ?? '',
      kinEmail: kin?.email ?? '',
      kinPhone: kin?.phone ?? '',
    });
  }

  /** Only null means that the fleet does not ask for it. */
  private setFormValidators({ onboarding }: OnboardingDriver): void {
    const flags = onboarding?.tasks ?? {};
    const { fullName, dob, email, driverImage, addressSelector } = this.form.controls;
    const ask = (control: FormControl<string>, isAsked: boolean, ...others: ValidatorFn[]) => {
      control.setValidators(isAsked ? [Validators.required, ...others] : null);
      control.updateValueAndValidity();
    };
    ask(fullName, flags.fullName !== null);
    ask(dob, flags.dob !== null);
    ask(email, flags.email !== null, Validators.email);
    ask(driverImage, flags.mugshot !== null);
    ask(addressSelector, flags.homeAddress === false);
  }

  private async save(session: Session): Promise<void> {
    const driver = this.onboardingDriver();
    if (!driver) {
      // Empty fields would overwrite what the fleet knows.
      throw this.failure('error.generic');
    }
    const { fullName, email, dob, driverImage, disabilities, ...others } = this.form.getRawValue();
    const { kinFullName, kinPhone, kinRelation, kinEmail, kinAddress, kinPostcode } = others;
    const chosen = others.addressSelector ? this.search.selectedAddress : null;
    if (others.addressSelector && !chosen) {
      // The old one would go out in its place.
      throw this.failure('error.onboarding.addressNotFound');
    }
    const { errorCode } = await firstValue(
      this.onboarding.updateDriver(session, {
        fullName,
        dob: dob ? `${dob}T00:00:00.000Z` : null,
        mugshot: driverImage,
        nextOfKinObj: {
          name: kinFullName,
          phone: kinPhone,
          relationship: kinRelation,
          email: kinEmail,
          ...(kinAddress && {
            address: { address: kinAddress, postcode: kinPostcode, latitude: null, longitude: null },
          }),
        },
        disabilities,
        homeAddressObj: chosen
          ? {
              address: chosen.address,
              postcode: chosen.postcode,
              latitude: chosen.latitude,
              longitude: chosen.longitude,
            }
          : driver.homeAddressObj,
      }),
    );
    await firstValue(this.registration.sendDetails({ email }));
    if (errorCode !== 0) {
      throw this.failure('error.generic');
    }
    this.drafts.forget('home');
  }
}

/** Of a data address, the data. */
function withoutPrefix(photo: string): string {
  return photo.slice(photo.indexOf(',') + 1);
}
