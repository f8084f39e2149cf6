import type { ActiveJob } from '../../jobs/model/active-job';
import { JobStop, StopOrder } from '../../jobs/model/job-record';

/** Parcels that a courier takes on and hands over at one stop. */
export interface ParcelCounts {
  readonly countIn: number;
  readonly countOut: number;
}

/** The parcels on board when the driver comes to the current stop. */
export function getOccupancy({ stops = [], currentDestinationIndex }: ActiveJob): number {
  return stops
    .slice(0, currentDestinationIndex)
    .reduce((onBoard, { countIn = 0, countOut = 0 }) => Math.max(0, onBoard + countIn - countOut), 0);
}

/**
 * Counts that are possible at a stop: a pickup takes something on, a drop-off only hands over, and no more than there
 * is. A via where nothing happens would not be one.
 */
export function getUpdatedCountsFromOccupancy(
  { order, countIn = 0, countOut = 0 }: Pick<JobStop, 'order' | 'countIn' | 'countOut'>,
  occupancy: number,
): ParcelCounts {
  const handedOver = Math.min(countOut, occupancy);
  switch (order) {
    case StopOrder.PICKUP:
      return { countIn: Math.max(countIn, 1), countOut: 0 };
    case StopOrder.DROPOFF:
      return { countIn: 0, countOut: handedOver };
    case StopOrder.VIA:
      if (countIn === 0 && countOut === 0) {
        return { countIn: 1, countOut: 1 };
      }
      return { countIn: countIn === 0 && handedOver === occupancy ? 1 : countIn, countOut: handedOver };
  }
}
