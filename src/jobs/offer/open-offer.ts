import type { Subscription } from 'rxjs';

import type { DriverConfig } from '../../dispatch/model/driver-config';
import type { JobOnOffer } from './job-on-offer';
import type { RejectConsequence } from './reject-limit.service';

/** An offer from its arrival to its end. */
export interface OpenOffer {
  readonly job: JobOnOffer;
  readonly config: DriverConfig;
  /** By the steady clock, as `expiresAt`. An offer that is sent again has no more time for that. */
  readonly arrivedAt: number;
  expiresAt: number;
  /** The job is the driver's when the time runs out. */
  isAutoAccepted: boolean;
  rejectConsequence: RejectConsequence;
  /** A newer offer has come. The driver can still answer this one, but nothing follows when its time runs out. */
  isSuperseded?: boolean;
  /** It has its one outcome, which may still be on its way to the server. */
  isSettled?: boolean;
  /** The driver has said yes, and counts on the job before the server has answered. */
  isAccepted?: boolean;
  /** The driver has said no, and is back at the job while that is on its way. */
  isTurnedDown?: boolean;
  /** The control centre has taken it back. */
  isWithdrawn?: boolean;
  /** Calls the driver for as long as it lasts. */
  call?: Subscription;
  dialog?: HTMLIonModalElement;
}
