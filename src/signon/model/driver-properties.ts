/** What the driver has set at the fleet's driver portal. A part that is missing is not offered to this driver. */
export interface DriverProperties {
  readonly goingHome?: GoingHomeProperty;
  readonly autoBid?: AutoBidProperty;
  readonly autoAccept?: { readonly isActive: boolean };
}

/** The time by which the driver wants to be home each day. */
export interface GoingHomeProperty {
  readonly isActive: boolean;
  /** Minutes after midnight; below 0 for none. */
  readonly defaultTime?: number;
}

/** Automatic bids for jobs within a radius, in metres. */
export interface AutoBidProperty {
  readonly isActive: boolean;
  readonly radius: number;
  readonly minRadius: number;
  readonly maxRadius: number;
}
