/** A fleet that the driver belongs to, as driver management gives it. */
export interface Fleet {
  readonly fleetID: number;
  readonly fleetName: string;
  readonly fleetURL: string;
  /** Where the fleet's driver administration answers. */
  readonly urlAdminWS?: string;
  readonly fleetSystemID?: string;
  readonly lastLogin?: string;
}

export enum DriverAccountStatus {
  UNKNOWN = 0,
  /** Registered, the phone number not yet confirmed. */
  REGISTERED = 1,
  ACTIVE = 2,
  LOCKED = 3,
  BLACKLISTED = 4,
}
