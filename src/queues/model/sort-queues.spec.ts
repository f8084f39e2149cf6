/*
 * Checks the orders of sortQueues by the names they yield. The five shared queues tie in several
 * counts and distances, so the expected texts also show which key decides next and that full ties
 * keep the order of the input.
 */
import { QueueSortOrder } from './queue-sort-order';
import { sortQueues } from './sort-queues';

const here = { latitude: 51, longitude: 0 };

/** A queue so many steps north of the driver. */
function queue(
  name: string,
  steps: number,
  vehiclesCount?: number,
  availableJobs?: number,
  biddableJobs?: number,
) {
  // Used as id as well, the name must be unique within a list. NaN steps make a queue without a
  // centre.
  return {
    id: name,
    name,
    center: { latitude: 51 + steps / 100, longitude: 0 },
    vehiclesCount,
    availableJobs,
    biddableJobs,
  };
}

/**
 * Three queues lie one step away, so under DEFAULT the jobs for each vehicle part them: Mall 2 /
 * 1, its 0 vehicles counting as 1, then Arena 3 / 2, then Airport 5 / 9.
 */
const queues = [
  queue('bus station', 3, 4, 3, 2),
  queue('Zone 9', 2, 2, 3, 2),
  queue('Airport', 1, 9, 5, 0),
  queue('Mall', 1, 0, 2, 1),
  queue('Arena', 1, 2, 3, 1),
];

describe('sortQueues', () => {
  // Mall and Arena tie in biddable jobs and distance, so BIDDABLE_JOBS keeps their input order,
  // while the legacy order puts Arena first for its 3 available jobs against 2. Latitude 95 is no
  // valid position, so DEFAULT falls back to names.
  it.each([
    [QueueSortOrder.AVAILABLE_JOBS, here, 'Airport, Arena, Zone 9, bus station, Mall'],
    [QueueSortOrder.BIDDABLE_JOBS, here, 'Zone 9, bus station, Mall, Arena, Airport'],
    [QueueSortOrder.BIDDABLE_JOBS_LEGACY, here, 'Zone 9, bus station, Arena, Mall, Airport'],
    [QueueSortOrder.LEAST_VEHICLES, here, 'Mall, Arena, Zone 9, bus station, Airport'],
    [QueueSortOrder.MOST_VEHICLES, null, 'Airport, bus station, Zone 9, Arena, Mall'],
    [QueueSortOrder.DEFAULT, here, 'Mall, Arena, Airport, Zone 9, bus station'],
    [QueueSortOrder.DEFAULT, { latitude: 95, longitude: 0 }, 'Airport, Arena, Mall, Zone 9, bus station'],
    [QueueSortOrder.ALPHABETICAL, here, 'Airport, Arena, Mall, Zone 9, bus station'],
    ['OF AN OLDER APP' as QueueSortOrder, here, 'Airport, Arena, Mall, Zone 9, bus station'],
  ])('sorts by %s from %j', (order, position, names) => {
    expect(
      sortQueues(queues, order, position)
        .map(({ name }) => name)
        .join(', '),
    ).toBe(names);
  });

  it('puts queues without a centre last, in the order of the next key', () => {
    // Both distances are Infinity, whose difference is NaN and counts as a tie; then 5 jobs for
    // one vehicle beat none.
    const lost = [queue('Quiet', NaN), queue('Busy', NaN, 1, 5)];
    const sorted = sortQueues([queue('Far', 3), ...lost, queue('Near', 1)], QueueSortOrder.DEFAULT, here);
    expect(sorted.map(({ name }) => name)).toEqual(['Near', 'Far', 'Busy', 'Quiet']);
  });

  it('leaves queues without counts to the next key', () => {
    const sorted = sortQueues([queue('Far', 2), queue('Near', 1)], QueueSortOrder.MOST_VEHICLES, here);
    expect(sorted.map(({ name }) => name)).toEqual(['Near', 'Far']);
  });
});
