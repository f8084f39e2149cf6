import type { DriverAccountStatus, Fleet } from '../../backoffice/model/fleet';
import type { DriverConfig } from '../../dispatch/model/driver-config';

/** The login, and what the dispatch server told at sign-on. Lives in memory only. */
export interface Session {
  /** Bearer of back-office requests and of the sign-on; null once it has expired. */
  readonly jwt: string | null;
  readonly fleet: Fleet | null;
  readonly driverStatus: DriverAccountStatus;
  readonly verificationRequirement: number;
  /** The vehicle's number at the dispatch server, which expects it back as it was sent. */
  readonly taxiNo: string | number | null;
  /** Names the vehicle to the fleet's tracking server. */
  readonly trackingID: string | number | null;
  /** Null while signed off. */
  readonly driverConfig: DriverConfig | null;
  /** The badge number that the sign-on answer gives. */
  readonly driverName: string | number | null;
  readonly appStartTimeStamp: Date | null;
  /** Until when the SMS verification is locked, as ISO 8601 text. */
  readonly verifyLockoutTS: string | null;
  readonly verifyAttemptsRemain: number | null;
  /** The driver's phone number, once it was changed in this session. */
  readonly changedPhoneNumber?: string;
  /** Which messages the dispatch server acknowledges (`MsgAckVersion`). */
  readonly ondrelMsgAckVersion: number;
  /** Address of the vehicle registry's look-up. */
  readonly urlDvla?: string;
  readonly canDeleteDriver?: boolean;
  /** A mocked position signs the driver off. */
  readonly mockGpsSignOffEnabled?: boolean;
}

export const newSession: Session = {
  jwt: null,
  fleet: null,
  driverStatus: 0,
  verificationRequirement: 0,
  taxiNo: null,
  trackingID: null,
  driverConfig: null,
  driverName: null,
  appStartTimeStamp: null,
  verifyLockoutTS: null,
  verifyAttemptsRemain: null,
  ondrelMsgAckVersion: 0,
};
