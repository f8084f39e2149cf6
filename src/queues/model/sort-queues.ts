import { getDistance, isValidCoordinate } from 'geolib';

import { hasCentre, QueueBase } from './queue-base';
import { QueueSortOrder } from './queue-sort-order';

type Count = 'vehiclesCount' | 'availableJobs' | 'biddableJobs';
type Sortable = QueueBase & Readonly<Partial<Record<Count, number>>>;
/** Below 0 when the first comes first, 0 when this says nothing of the two. */
type Comparison = (a: Sortable, b: Sortable) => number;

/** The queues in an order; an unknown one sorts by name. Without a position, distances say nothing. */
export function sortQueues<Queue extends Sortable>(
  queues: readonly Queue[],
  order: QueueSortOrder,
  position?: { readonly latitude: number; readonly longitude: number } | null,
): Queue[] {
  const here = position && isValidCoordinate(position) ? position : undefined;
  const metres = new Map<Sortable, number>(
    here && queues.map((queue) => [queue, hasCentre(queue) ? getDistance(here, queue.center) : Infinity]),
  );
  const nearest: Comparison = (a, b) => difference(metres.get(a), metres.get(b));
  const comparisons: Partial<Record<QueueSortOrder, readonly Comparison[]>> = {
    [QueueSortOrder.AVAILABLE_JOBS]: [most('availableJobs'), fewest('vehiclesCount'), nearest],
    [QueueSortOrder.BIDDABLE_JOBS]: [most('biddableJobs'), nearest],
    [QueueSortOrder.BIDDABLE_JOBS_LEGACY]: [most('biddableJobs'), most('availableJobs'), nearest],
    [QueueSortOrder.LEAST_VEHICLES]: [fewest('vehiclesCount'), most('availableJobs'), nearest],
    [QueueSortOrder.MOST_VEHICLES]: [most('vehiclesCount'), most('availableJobs'), nearest],
    ...(here && {
      [QueueSortOrder.DEFAULT]: [nearest, mostJobsForEach],
      [QueueSortOrder.DISTANCE]: [nearest, mostJobsForEach],
    }),
  };
  const keys = comparisons[order] ?? [byName];
  return [...queues].sort((a, b) => keys.reduce((result, compare) => result || compare(a, b), 0));
}

/** The plain order of the characters, capitals first. */
const byName: Comparison = (a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0);

const mostJobsForEach: Comparison = (a, b) => difference(jobsForEachVehicle(b), jobsForEachVehicle(a));

function jobsForEachVehicle({ availableJobs, vehiclesCount }: Sortable): number {
  return (availableJobs || 0) / (vehiclesCount || 1);
}

function fewest(count: Count): Comparison {
  return (a, b) => difference(a[count], b[count]);
}

function most(count: Count): Comparison {
  return (a, b) => difference(b[count], a[count]);
}

/** A count that is not known yet is neither smaller nor larger than another. */
function difference(a = NaN, b = NaN): number {
  return a - b || 0;
}
