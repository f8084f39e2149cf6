import { ActiveJob, JobRecord, StopOrder } from '../../jobs/model/active-job';
import { iconForStopIndex, sharedJobHint, stopDescription } from './stop-progression';

const { PICKUP, VIA, DROPOFF } = StopOrder;

const jobOf = (orders: StopOrder[], record: JobRecord = {}) =>
  ActiveJob.init({
    stops: orders.map((order, index) => ({ order, movementOrdinal: 0, address: `${index} Road` })),
    ...record,
  });
/** Two journeys: both get in, then both get out. */
const shared = (currentDestinationIndex: number) => {
  const job = jobOf([PICKUP, PICKUP, DROPOFF, DROPOFF], {
    isSharedJob: true,
    currentDestinationIndex,
    movements: [71, 72].map((movementJobId) => ({
      movementJobId,
      needsTicketNum: false,
      isCourier: false,
      isPaxReg: false,
    })),
  });
  job.stops?.forEach((stop, index) => (stop.movementOrdinal = index % 2));
  return job;
};

describe('the stops of a job', () => {
  it.each([
    ['on the way to the pickup', [PICKUP, DROPOFF], 0, false, 'pickupOnRouteDescription'],
    ['at the pickup', [PICKUP, DROPOFF], 0, true, 'pickupArrivedDescription'],
    ['on the way to the first of three', [PICKUP, VIA, DROPOFF], 0, false, 'pickupOnRouteDescription_plural'],
    ['on to the next', [PICKUP, VIA, DROPOFF], 1, false, 'destinationOnRouteDescription_plural'],
    ['at the next', [PICKUP, VIA, DROPOFF], 1, true, 'destinationArrivedDescription'],
  ])('are described %s', (_, orders, currentDestinationIndex, isNear, key) => {
    const text = stopDescription(jobOf(orders, { currentDestinationIndex }), isNear);
    expect(text.key).toBe(`jobNavigation.${key}`);
    if (key.endsWith('_plural')) {
      expect(text.params).toEqual({ count: 2, current: currentDestinationIndex + 1, total: 3 });
    }
  });

  it('show how far the driver is', () => {
    const icons = (job: ActiveJob) => job.stops?.map((_stop, index) => iconForStopIndex(index, job));
    expect(icons(jobOf([PICKUP, VIA, VIA, DROPOFF], { currentDestinationIndex: 1 }))).toEqual([
      'arrived',
      'on-route',
      'pending',
      'final',
    ]);
    expect(icons(shared(1))).toEqual(['on-route', 'on-route', 'final', 'final']);
  });

  it.each([
    [1, 'pickupOnRouteDescription_plural', 'goingTo', 72, '3 Road'],
    [2, 'destinationOnRouteDescription_plural', 'comingFrom', 71, '0 Road'],
  ])('tell of a shared job, at stop %s, whose it is', (index, description, direction, jobId, address) => {
    expect(stopDescription(shared(index), false).key).toBe(`jobNavigation.${description}`);
    expect(sharedJobHint(shared(index))).toEqual({
      key: `jobNavigation.sharedJobRouteHint.${direction}`,
      params: { jobId, address },
    });
  });
});
