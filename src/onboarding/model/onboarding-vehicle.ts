import type { DocumentLists } from './onboarding-document';
import type { OnboardingFlags } from './onboarding-flags';

/** A vehicle whose documents the driver keeps, as the administration service gives it. */
export interface OnboardingVehicle extends DocumentLists {
  readonly VehicleId: number;
  readonly registrationNumber?: string;
  readonly make?: string;
  readonly model?: string;
  readonly colour?: string;
  readonly onboarding?: { readonly tasks?: OnboardingFlags<'make' | 'model' | 'colour'> };
}
