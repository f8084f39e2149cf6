/*
 * Checks the parcel arithmetic on bare numbers: how one stop's counts are corrected by what is on
 * board, and how that load adds up from the stops before.
 */
import { ActiveJob, JobStop, StopOrder } from '../../jobs/model/active-job';
import { getOccupancy, getUpdatedCountsFromOccupancy } from './parcel-counts';

const { PICKUP, VIA, DROPOFF } = StopOrder;

describe('parcel counts', () => {
  it.each([
    [PICKUP, [0, 3], 0, [1, 0]],
    [PICKUP, [4, 0], 0, [4, 0]],
    [DROPOFF, [1, 5], 3, [0, 3]],
    [VIA, [0, 0], 0, [1, 1]],
    [VIA, [1, 1], 0, [1, 0]],
    [VIA, [0, 3], 3, [1, 3]],
    [VIA, [0, 2], 3, [0, 2]],
  ])(
    'at a stop of kind %i turn %o with %i on board into %o',
    (order, [countIn, countOut], occupancy, counts) => {
      const updated = getUpdatedCountsFromOccupancy({ order, countIn, countOut }, occupancy);
      expect([updated.countIn, updated.countOut]).toEqual(counts);
    },
  );

  it('know what is on board from the stops before', () => {
    // The load is 3 after the first stop and 3 + 2 - 1 = 4 after the second. The third stop's own
    // counts are not looked at.
    const stops = [
      [3, 0],
      [2, 1],
      [9, 9],
    ].map(([countIn, countOut]): JobStop => ({ order: VIA, movementOrdinal: 0, countIn, countOut }));
    const at = (currentDestinationIndex: number) =>
      getOccupancy(ActiveJob.init({ stops, currentDestinationIndex }));
    expect([at(0), at(1), at(2)]).toEqual([0, 3, 4]);
  });
});
