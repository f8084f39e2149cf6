/*
 * Collects a vehicle's registration, make, model and colour, if wanted with the help of a
 * registry, and stores them with the fleet in two steps: create the vehicle, then update its
 * details. The vehicle signal links the two, since once it is set a further attempt skips the
 * creation. A creation that went unanswered is remembered, and the next attempt first looks among
 * the driver's stored vehicles before it creates one.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import type { Session } from '../app/state/session';
import { InputFieldComponent } from '../ui/input-field.component';
import { firstValue } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { DvlaClientService } from './dvla-client.service';
import type { OnboardingVehicle } from './model/onboarding-vehicle';
import { OnboardingFormPage } from './onboarding-form-page.base';
import { OnboardingFrameComponent } from './onboarding-frame.component';

/**
 * A function, because each field needs a control of its own.
 */
const required = () => new FormControl('', { nonNullable: true, validators: Validators.required });

/** The vehicle that a new driver will drive. Once the fleet knows it, the page only shows it. */
@Component({
  selector: 'app-vehicle-details',
  imports: [
    InputFieldComponent,
    OnboardingFrameComponent,
    ReactiveFormsModule,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './vehicle-details.page.html',
  styleUrl: '../app/forms/form-page.css',
})
export class VehicleDetailsPage extends OnboardingFormPage {
  override readonly form = new FormGroup({
    registration: required(),
    make: required(),
    model: required(),
    colour: required(),
  });

  private readonly registry = inject(DvlaClientService);

  /** The one that the fleet has, from before or from a first attempt here. */
  protected readonly vehicle = signal<OnboardingVehicle | null>(
    this.appState.onboardingVehicles.value?.[0] ?? null,
  );
  /**
   * A vehicle that lacks even one of the three details can still be edited.
   */
  protected readonly shouldFormBeReadOnly = computed(() => {
    const { make, model, colour } = this.vehicle() ?? {};
    return !!(make && model && colour);
  });
  /**
   * True from the sending of a creation until its answer arrives, so it stays true after an error.
   */
  private isUnanswered = false;
  protected readonly shouldShowDvlaSearch = !!this.session.urlDvla;

  constructor() {
    super();
    const vehicle = this.vehicle();
    if (!this.shouldFormBeReadOnly()) {
      this.keepDraft('vehicle');
      // What is put back may have been sent before.
      this.isUnanswered = this.form.dirty;
    }
    // Comes after the draft, so that what the fleet knows wins over what was typed.
    if (vehicle) {
      this.populateForm(vehicle);
    }
  }

  protected readonly searchTapped = async (): Promise<void> => {
    const { registration, ...details } = this.form.controls;
    const { value: asked } = registration;
    if (!asked) {
      return;
    }
    try {
      // The driver can go on typing during the lookup, so the answer is used only if the
      // registration is still the one asked about.
      const found = await firstValue(this.registry.vehicleLookup(this.session, asked));
      if (registration.value !== asked) {
        // The driver has corrected it meanwhile.
        return;
      }
      // Checked before any field is changed, so an empty answer leaves the input as it was.
      if (!found.reg && !found.make && !found.model && !found.colour) {
        throw new Error('The registry knows nothing of the vehicle');
      }
      // Once the fleet has the vehicle, its registration stays.
      if (found.reg && !this.vehicle()) {
        registration.setValue(found.reg);
      }
      // What the registry lacks is emptied, so details of two vehicles do not mix: an answer with
      // only a make clears model and colour.
      for (const name of ['make', 'model', 'colour'] as const) {
        details[name].setValue(found[name] ?? '');
      }
      // Values set by code leave the form pristine, so it is marked by hand.
      this.form.markAsDirty();
    } catch (error) {
      this.logger.warn('searchTapped', error);
      await this.alerts.show({ message: 'error.genericDvla' });
    }
  };

  protected onSubmit(): Promise<void> {
    return this.submit((session) => this.save(session));
  }

  /** What the fleet lacks stays as the driver has entered it. */
  private populateForm({ registrationNumber, make, model, colour }: OnboardingVehicle): void {
    // Empty values are filtered out before patching: with only a registration known, the other
    // three fields are not touched.
    const known = { registration: registrationNumber, make, model, colour };
    this.form.patchValue(Object.fromEntries(Object.entries(known).filter(([, value]) => value)));
  }

  private async save(session: Session): Promise<void> {
    // Unlike value, getRawValue includes disabled controls.
    const { registration, make, model, colour } = this.form.getRawValue();
    const vehicle = this.vehicle() ?? (await this.create(session, registration));
    if (!vehicle) {
      throw this.failure('error.onboarding.vehicleNotFound');
    }
    // From here on a new attempt only adds the details.
    this.vehicle.set(vehicle);
    const { VehicleId } = vehicle;
    const code = await firstValue(this.onboarding.updateVehicle(session, { VehicleId, make, model, colour }));
    if (code !== 0) {
      throw this.failure('error.generic');
    }
  }

  /** When no answer came to the first attempt, the fleet may have the vehicle all the same. */
  private async create(session: Session, registration: string): Promise<OnboardingVehicle | undefined> {
    if (this.isUnanswered) {
      // Awaited for its effect on the app state, from which the vehicles are read next.
      await firstValue(this.onboarding.getDriver(session));
      const stored = this.appState.onboardingVehicles.value?.find(
        ({ registrationNumber }) => plateOf(registrationNumber) === plateOf(registration),
      );
      if (stored) {
        return stored;
      }
    }
    // Set before the request and cleared only after a reply, so an exception in between leaves it
    // set for the next attempt.
    this.isUnanswered = true;
    const vehicle = await firstValue(this.onboarding.vehicleOnboardCreate(session, registration));
    this.isUnanswered = false;
    return vehicle;
  }
}

/** However it is spaced. */
function plateOf(registration = ''): string {
  // Makes "ab12 cde" and "AB12CDE" equal; a missing registration becomes an empty string.
  return registration.replace(/\s/g, '').toUpperCase();
}
