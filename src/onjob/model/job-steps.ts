import { getDistance } from 'geolib';

import type { ActiveJob } from '../../jobs/model/active-job';
import type { JobConfig } from '../../jobs/model/job-config';
import { JobProgression } from '../../jobs/model/job-record';

/** In metres, for every step that the fleet sets no radius for. */
const defaultRadius = 100;

interface Position {
  readonly latitude: number;
  readonly longitude: number;
}

/** Whether somebody has said where it is: a passenger may name the destination only on the way. */
export function isValidStopCoordinate(place: Partial<Position> | null | undefined): place is Position {
  return typeof place?.latitude === 'number' && typeof place.longitude === 'number';
}

/** Where the progression button leads. A job stays at the payment until that has completed it. */
export function nextJobState(job: ActiveJob): JobProgression | undefined {
  return job.jobProgression === JobProgression.PAY ? JobProgression.PAY : job.nextJobState;
}

/** In metres, as far as both places are known. */
export function distanceToStop({ lastPosition, currentStop }: ActiveJob): number {
  return lastPosition && isValidStopCoordinate(currentStop)
    ? getDistance(lastPosition, currentStop)
    : Infinity;
}

/** Whether the driver is where the next step is to be taken. */
export function isNearLocation(job: ActiveJob, config: JobConfig): boolean {
  return distanceToStop(job) < (radiusForNextStep(job, config) ?? defaultRadius);
}

/**
 * Whether the fleet wants the driver near for the next step: to arrive at the first pickup, and to end a journey. Who
 * has got as far as the payment was near, and may take it further down the road.
 */
export function mustBeNear(job: ActiveJob, config: JobConfig): boolean {
  const next = nextJobState(job);
  const isChecked =
    next === JobProgression.ARRIVED
      ? job.currentDestinationIndex === 0
      : next === JobProgression.PAY && job.jobProgression !== JobProgression.PAY;
  return isChecked && radiusForNextStep(job, config) !== undefined && isValidStopCoordinate(job.currentStop);
}

/**
 * Whether the job has lasted long enough to end. A street hire may be as short as the passenger likes. `since` tells how
 * long ago a time was, in milliseconds.
 */
export function isMinimumJobDurationExceeded(
  job: ActiveJob,
  config: JobConfig | undefined,
  since: (time: number) => number,
): boolean {
  const seconds = config?.enforceMinJobDuration ?? 0;
  return (
    job.isFlagDownJob ||
    nextJobState(job) !== JobProgression.PAY ||
    !(seconds > 0) ||
    !job.acceptedTime ||
    since(job.acceptedTime.getTime()) >= seconds * 1000
  );
}

/** The passenger is on board, and the next stop is the last one. */
export function isOnLastLeg(job: ActiveJob): boolean {
  return (
    !!job.stops &&
    job.jobProgression >= JobProgression.POB &&
    job.currentDestinationIndex >= job.stops.length - 1
  );
}

function radiusForNextStep(job: ActiveJob, { minimumRadii }: JobConfig): number | undefined {
  switch (nextJobState(job)) {
    case JobProgression.ARRIVED:
      return minimumRadii.arrive;
    case JobProgression.POB:
      return minimumRadii.pob;
    case JobProgression.PAY:
      return job.currentStop?.isQueue ? minimumRadii.completeByQueue : minimumRadii.complete;
    default:
      return undefined;
  }
}
