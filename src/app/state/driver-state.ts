import type { ActiveJob } from '../../jobs/model/active-job';
import { JobProgression } from '../../jobs/model/job-record';

/** What the dispatch server is told about the driver, each flag a bit of `DriverStatusFlags`. */
export interface DriverState {
  readonly isSigningOn: boolean;
  readonly isSignedOn: boolean;
  readonly isOnFlagDownJob: boolean;
  readonly isOnDespatchedJob: boolean;
  readonly isBookedOn: boolean;
  readonly isPOB: boolean;
  readonly isFollowOnJobRequired: boolean;
  readonly isArrived: boolean;
  readonly wantsBreak: boolean;
  readonly onBreak: boolean;
  readonly isOndrel: true;
  readonly inBackground: boolean;
  readonly wantsBookingOn: boolean;
  readonly wantsPromotion: boolean;
  readonly wantsQueueStatus: boolean;
  /** Report this state to the dispatch server now. Holds for this one state. */
  readonly notify?: boolean;
}

export interface DriverStateChanges extends Partial<DriverState> {
  /** Report the new state only if one of the given flags changes. */
  readonly notifyOnChange?: boolean;
}

export const newDriverState: DriverState = {
  isSigningOn: false,
  isSignedOn: false,
  isOnFlagDownJob: false,
  isOnDespatchedJob: false,
  isBookedOn: false,
  isPOB: false,
  isFollowOnJobRequired: false,
  isArrived: false,
  wantsBreak: false,
  onBreak: false,
  isOndrel: true,
  inBackground: false,
  wantsBookingOn: false,
  wantsPromotion: false,
  wantsQueueStatus: false,
};

/** Whether the driver works on a job, a booked one or a street hire. */
export function isOnJob({ isOnDespatchedJob, isOnFlagDownJob }: DriverState): boolean {
  return isOnDespatchedJob || isOnFlagDownJob;
}

/** Where the driver stands with a job that is taken up, from an offer or after a restart; with none, the driver is free. */
export function stateOnJob(job: ActiveJob | null): DriverStateChanges {
  return {
    isOnFlagDownJob: !!job && job.id == null,
    isOnDespatchedJob: job?.id != null,
    isArrived: job?.jobProgression === JobProgression.ARRIVED,
    isPOB: !!job && job.jobProgression >= JobProgression.POB,
    isFollowOnJobRequired: false,
    // Who works neither waits for a job nor has a break.
    ...(job && { wantsBookingOn: false, wantsPromotion: false, wantsBreak: false, onBreak: false }),
  };
}

/** The state after a change. Whether to report it is decided anew each time. */
export function changeDriverState(
  state: DriverState,
  { notifyOnChange, ...changes }: DriverStateChanges,
): DriverState {
  const next: DriverState = { ...state, notify: undefined, ...changes };
  if (notifyOnChange === undefined) {
    return next;
  }
  const isNews = (Object.keys(changes) as (keyof DriverState)[]).some(
    (flag) => flag !== 'notify' && changes[flag] !== state[flag],
  );
  return { ...next, notify: changes.notify === true || (notifyOnChange && isNews) };
}
