import { getDistance } from 'geolib';

import type { ActiveJob } from '../../jobs/model/active-job';
import type { JobConfig, NoShowOptions } from '../../jobs/model/job-config';
import { JobProgression, PaymentMethod } from '../../jobs/model/job-record';
import { isValidStopCoordinate } from '../../onjob/model/job-steps';

/** Whether the fleet lets the driver report for this job, at this stage, that nobody came. */
export function isNoShowOptionAvailable(job: ActiveJob, config: JobConfig): boolean {
  return (
    job.jobProgression === JobProgression.ARRIVED &&
    optionsFor(job, config).minDistanceFromPickUp > 0 &&
    !!job.stops &&
    job.stops.length <= 2
  );
}

/**
 * Whether the driver stands at the pickup, and has waited there for as long as the fleet asks for. `since` tells how long
 * ago a time was, in milliseconds.
 */
export function isNoShowDue(job: ActiveJob, config: JobConfig, since: (time: number) => number): boolean {
  const options = optionsFor(job, config);
  return isWithinNoShowRadius(job, options) && hasPassedNoShowEnabledTime(job, options, since);
}

function optionsFor({ paymentMethod }: ActiveJob, { noShowOptions }: JobConfig): NoShowOptions {
  return paymentMethod === PaymentMethod.CASH ? noShowOptions.cash : noShowOptions.account;
}

function isWithinNoShowRadius(
  { lastPosition, stops }: ActiveJob,
  { minDistanceFromPickUp }: NoShowOptions,
): boolean {
  const pickup = stops?.at(0);
  return (
    !!lastPosition &&
    isValidStopCoordinate(pickup) &&
    getDistance(lastPosition, pickup) < minDistanceFromPickUp
  );
}

function hasPassedNoShowEnabledTime(
  { currentStop, time, acceptedTime }: ActiveJob,
  { minTimeSinceArrive, minTimeSincePickUp, minTimeSinceAccept }: NoShowOptions,
  since: (time: number) => number,
): boolean {
  const { arrivedTime } = currentStop ?? {};
  if (!arrivedTime || !time || !acceptedTime) {
    return false;
  }
  const sinceAccept = since(acceptedTime.getTime());
  // Where the phone's clock would be now, had nobody set it on the way.
  const now = acceptedTime.getTime() + sinceAccept;
  // A time that the fleet has not set is none to wait for.
  return [
    [since(arrivedTime.getTime()), minTimeSinceArrive],
    [now - time.getTime(), minTimeSincePickUp],
    [sinceAccept, minTimeSinceAccept],
  ].every(([passed, seconds]) => Math.trunc(passed / 1000) > (seconds || 0));
}
