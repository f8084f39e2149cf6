/** The driver's personal details, as driver management keeps them. */
export interface DriverDemographic {
  readonly fullname?: string;
  readonly email?: string;
  /** A date as text. */
  readonly dob?: string;
  readonly address?: string;
  readonly postcode?: string;
  readonly homeTelNo?: string;
  readonly mobileTelNo?: string;
  /** The driver's picture. */
  readonly mugshot?: string;
  readonly nextOfKin?: {
    readonly name?: string;
    readonly email?: string;
    readonly phone?: string;
    readonly relationship?: string;
    readonly address?: { readonly address?: string; readonly postcode?: string };
  };
}
