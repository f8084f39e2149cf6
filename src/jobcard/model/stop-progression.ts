import type { ActiveJob } from '../../jobs/model/active-job';
import { JobStop, StopOrder } from '../../jobs/model/job-record';
import type { NavigationIconName } from '../../ui/navigation-icon.component';

/** How far the driver is with a stop. */
export enum StopProgressionState {
  COMPLETED = 0,
  ON_ROUTE = 1,
  PENDING = 2,
  FINAL_DESTINATION = 3,
  /** On a shared job, where somebody gets in. */
  INITIAL_STOP = 4,
}

const icons: Readonly<Record<StopProgressionState, NavigationIconName>> = {
  [StopProgressionState.COMPLETED]: 'arrived',
  [StopProgressionState.ON_ROUTE]: 'on-route',
  [StopProgressionState.PENDING]: 'pending',
  [StopProgressionState.FINAL_DESTINATION]: 'final',
  [StopProgressionState.INITIAL_STOP]: 'on-route',
};

/** The key of a text, with what it says. */
export interface CardText {
  readonly key: string;
  readonly params?: Readonly<Record<string, unknown>>;
}

/** Where a journey ends, by default that of the current stop. */
export function getLastJobStop(job: ActiveJob, ordinal = job.movementOrdinal): JobStop | undefined {
  return job.stops?.find(
    ({ movementOrdinal, order }) => movementOrdinal === ordinal && order === StopOrder.DROPOFF,
  );
}

/** The journeys of a shared job lie within each other, so that each stop only begins or ends one. */
export function stateForStopIndex(index: number, job: ActiveJob): StopProgressionState {
  if (job.isSharedJob) {
    return isDropOff(job.stops?.[index])
      ? StopProgressionState.FINAL_DESTINATION
      : StopProgressionState.INITIAL_STOP;
  }
  const current = job.currentDestinationIndex;
  if (index <= current) {
    return index === current ? StopProgressionState.ON_ROUTE : StopProgressionState.COMPLETED;
  }
  return index === (job.stops?.length ?? 0) - 1
    ? StopProgressionState.FINAL_DESTINATION
    : StopProgressionState.PENDING;
}

export function iconForStopIndex(index: number, job: ActiveJob): NavigationIconName {
  return icons[stateForStopIndex(index, job)];
}

/** Says what the current stop is, and whether the driver is there. */
export function stopDescription(job: ActiveJob, isNearLocation: boolean): CardText {
  const total = job.stops?.length ?? 0;
  const isPickup = job.isSharedJob ? !isDropOff(job.currentStop) : job.currentDestinationIndex === 0;
  if (isNearLocation) {
    return {
      key: isPickup
        ? 'jobNavigation.pickupArrivedDescription'
        : 'jobNavigation.destinationArrivedDescription',
    };
  }
  const key = isPickup
    ? 'jobNavigation.pickupOnRouteDescription'
    : 'jobNavigation.destinationOnRouteDescription';
  return total > 2
    ? { key: `${key}_plural`, params: { count: total - 1, current: job.currentDestinationIndex + 1, total } }
    : { key };
}

/** Where the passenger of a shared job's current stop is going, or has come from. */
export function sharedJobHint(job: ActiveJob): CardText | undefined {
  const { currentStop, movementJobId: jobId } = job;
  if (!job.isSharedJob || !currentStop) {
    return undefined;
  }
  const isAtEnd = isDropOff(currentStop);
  const other = isAtEnd
    ? job.stops?.find(
        ({ movementOrdinal, order }) =>
          movementOrdinal === currentStop.movementOrdinal && order === StopOrder.PICKUP,
      )
    : getLastJobStop(job);
  const direction = isAtEnd ? 'comingFrom' : 'goingTo';
  return (
    other && {
      key: `jobNavigation.sharedJobRouteHint.${direction}`,
      params: { jobId, address: other.address },
    }
  );
}

function isDropOff(stop: JobStop | undefined): boolean {
  return stop?.order === StopOrder.DROPOFF;
}
