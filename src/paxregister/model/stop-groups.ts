import type { ActiveJob } from '../../jobs/model/active-job';
import { JobProgression, JobStop, PaxRegDetails } from '../../jobs/model/job-record';

export enum StopGroupState {
  PAST = 0,
  ACTIVE = 1,
  FUTURE = 2,
}

/**
 * Stops of the passenger register that are served together: one after the other at one address, on one journey. The
 * stops are the job's own, so what is decided about their passengers is decided on the job.
 */
export interface PaxRegStopGroup {
  state: StopGroupState;
  readonly address: string;
  readonly postcode: string;
  readonly pickupGroup: JobStop[];
  readonly dropoffGroup: JobStop[];
}

/**
 * The job's groups that have passengers, in the order of the way. The one that the driver heads for is active from
 * the arrival on, or `forArrival` already on the way there.
 */
export function getPaxRegStopGroups(
  job: ActiveJob,
  forArrival: boolean,
  includeFuture: boolean,
): PaxRegStopGroup[] {
  const activeFrom = forArrival ? JobProgression.ARRIVED : JobProgression.POB;
  const isActive = (job.nextJobState ?? JobProgression.OFFER) >= activeFrom;
  const groups: PaxRegStopGroup[] = [];
  job.stops?.forEach((stop, index, stops) => {
    if (index === 0 || !isServedWith(stop, stops[index - 1])) {
      const { address = '', postcode = '' } = stop;
      groups.push({
        state: StopGroupState.FUTURE,
        address,
        postcode,
        pickupGroup: [],
        dropoffGroup: [],
      });
    }
    const group = groups[groups.length - 1];
    if (isActive && index === job.currentDestinationIndex) {
      group.state = StopGroupState.ACTIVE;
    } else if (index < job.currentDestinationIndex) {
      group.state = StopGroupState.PAST;
    }
    if (stop.isPaxReg && stop.paxRegDetails) {
      (stop.isPaxRegDropOff ? group.dropoffGroup : group.pickupGroup).push(stop);
    }
  });
  return groups.filter(
    (group) => passengersOf(group).length > 0 && (includeFuture || group.state !== StopGroupState.FUTURE),
  );
}

/** The group of the stop that the driver heads for or stands at, where the register is taken. */
export function activeGroup(job: ActiveJob): PaxRegStopGroup | undefined {
  return job.isPaxReg
    ? getPaxRegStopGroups(job, true, true).find(({ state }) => state === StopGroupState.ACTIVE)
    : undefined;
}

/** Whether every passenger of that group is marked absent. */
export function isNobodyThere(job: ActiveJob): boolean {
  const group = activeGroup(job);
  return !!group && passengersOf(group).every(({ isPresent }) => isPresent === false);
}

/** Its pickups, and then its drop-offs. */
export function passengersOf({ pickupGroup, dropoffGroup }: PaxRegStopGroup): PaxRegDetails[] {
  return [...pickupGroup, ...dropoffGroup].flatMap(({ paxRegDetails }) => paxRegDetails ?? []);
}

export function isDecided({ isPresent }: PaxRegDetails): boolean {
  return typeof isPresent === 'boolean';
}

/** All stops that are served together with the current one. */
export function stopsServed(job: ActiveJob): JobStop[] {
  const { stops = [], currentDestinationIndex } = job;
  let first = currentDestinationIndex;
  while (first > 0 && isServedWith(stops[first], stops[first - 1])) {
    first--;
  }
  return stops.slice(first, lastStopServed(job) + 1);
}

/** Where the stops end that are served together with the current one. */
export function lastStopServed({ stops = [], currentDestinationIndex }: ActiveJob): number {
  let last = currentDestinationIndex;
  while (last + 1 < stops.length && isServedWith(stops[last + 1], stops[last])) {
    last++;
  }
  return last;
}

function isServedWith(stop: JobStop, previous: JobStop): boolean {
  return (
    !!stop.isPaxReg &&
    !!previous.isPaxReg &&
    keyOf(stop) === keyOf(previous) &&
    stop.movementOrdinal === previous.movementOrdinal
  );
}

function keyOf({ address = '', postcode = '' }: JobStop): string {
  return `${address}, ${postcode}`;
}
