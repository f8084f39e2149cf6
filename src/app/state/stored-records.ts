import type { ActiveJob, JobStop } from '../../jobs/model/active-job';
import type { DriverAndFleet } from './per-driver-and-fleet';

/** The driver whose account is kept on this phone. */
export interface StoredUser {
  /** The driver's id at driver management. */
  readonly id: number | null;
  readonly name: string | null;
  /** An address, or the picture itself as a data address. */
  readonly pictureUrl: string | null;
  readonly phoneNo: string | null;
}

export enum RegisterStep {
  NONE = 0,
  PHONE_CONFIRM = 1,
  INVITE_FLEET = 2,
  EDIT_DRIVER_DETAILS = 3,
  ONBOARDING = 4,
}

/** How far the driver on this phone has come in registering. */
export interface RegisterStage {
  readonly userId: number | null;
  readonly step: RegisterStep | null;
}

/** The fleet and vehicle that a shared phone is locked to. */
export interface LockdownDetails {
  readonly fleetID: number;
  readonly fleetName: string;
  readonly vehicleID: number;
}

/** What is still needed of the last job once it has ended. Its stops' times don't outlast a restart as dates. */
export interface PreviousJob extends Pick<
  ActiveJob,
  'id' | 'movements' | 'asDirectedPricedAtPD' | 'owner' | 'passengers'
> {
  readonly stops?: readonly Omit<JobStop, 'arrivedTime'>[];
}

/** A driver kept out of the queues for a while. */
export interface SinBinEntry {
  /** Epoch seconds. */
  readonly expirySecs: number;
  readonly reason: string;
  readonly pending: boolean;
  readonly forcedIn: boolean;
  readonly forcedOut: boolean;
}

export interface RejectCountEntry {
  /** Epoch seconds. */
  readonly expirySecs: number;
  readonly rejectCount: number;
}

/** The vehicle that a driver last signed on with. */
export interface LastVehicle {
  readonly vehicleID: number;
  readonly registration: string;
}

export interface ShortBreak {
  readonly driverID: number;
  /** Epoch milliseconds. */
  readonly endDate: number | null;
}

/** By when a driver wants to be home from one shift, as decided during that shift. */
export interface HomeTimeChoice {
  readonly owner: DriverAndFleet;
  /** Epoch milliseconds, as `time`, which is null when the driver wants none. */
  readonly shiftStart: number;
  readonly time: number | null;
}

/** A payment to the fleet whose outcome the driver has not heard. Nothing of the card is kept. */
export interface UnsettledCharge {
  readonly uuid: string;
}
