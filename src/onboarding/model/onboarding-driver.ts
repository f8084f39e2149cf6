import type { DocumentLists } from './onboarding-document';
import type { OnboardingFlags } from './onboarding-flags';
import type { OnboardingVehicle } from './onboarding-vehicle';

/** The driver's standing with the fleet. */
export enum DriverMembership {
  ACTIVE = 0,
  SUSPENDED = 1,
  LEFT_OR_REJECTION = 2,
  ONBOARDING = 3,
}

export interface OnboardingAddress {
  readonly address?: string;
  readonly postcode?: string;
  readonly latitude?: number | null;
  readonly longitude?: number | null;
}

export interface NextOfKin {
  readonly name?: string;
  readonly relationship?: string;
  readonly email?: string;
  readonly phone?: string;
  readonly address?: OnboardingAddress;
}

export type DriverOnboardingItem =
  | 'fullName'
  | 'dob'
  | 'email'
  | 'mugshot'
  | 'homeAddress'
  | 'licenceAuthority'
  | 'driverDocs'
  | 'vehicleDocs';

/** A driver as the fleet's administration service gives it; it leaves out what it does not know. */
export interface OnboardingDriver extends DocumentLists {
  readonly driverId: number;
  readonly fullName?: string;
  readonly email?: string;
  /** ISO 8601; the part before "T" is the date. */
  readonly dob?: string | null;
  readonly disabilities?: string;
  /** The photo as base64 JPEG, with or without the prefix of a data address. */
  readonly mugshot?: string;
  readonly membership?: DriverMembership;
  /** Short name of the licence authority. */
  readonly licenceAuthority?: string;
  readonly homeAddressObj?: OnboardingAddress;
  readonly homeNumber?: string;
  readonly mobileNumber?: string;
  readonly nextOfKinObj?: NextOfKin;
  readonly onboarding?: { readonly tasks?: OnboardingFlags<DriverOnboardingItem> };
  readonly documentOwnerVehiclesEx?: readonly OnboardingVehicle[];
}
