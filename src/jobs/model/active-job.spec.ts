/*
 * Checks how a job is built, stored, changed and split, and what it reports about its progress.
 * Small builders fill in the required fields, so that a test names just what it is about. The
 * shared job has its stops in the order pickup 0, pickup 1, drop-off 0, drop-off 1, and the
 * current stop decides which movement is meant: index 1 belongs to movement 11, index 2 to
 * movement 10 again. The expected values in the shared-job tables follow from that order.
 */
import {
  ActiveJob,
  AuthFailureAction,
  isActiveJobWithStop,
  JobProgression,
  JobRecord,
  JobStop,
  PaymentMethod,
  StopOrder,
} from './active-job';
import { Charge, ChargeBasis } from './charge';

const { PICKUP, VIA, DROPOFF } = StopOrder;
const { OFFER, ACCEPTED, ARRIVED, POB, PAY, DONE } = JobProgression;

const stop = (order: StopOrder, movementOrdinal = 0, more: Partial<JobStop> = {}): JobStop => ({
  order,
  movementOrdinal,
  ...more,
});
/**
 * Only 11 is a courier movement, so a test can tell from `isCourier` which movement the job has
 * picked.
 */
const movement = (movementJobId: number, completedAt?: number) => ({
  movementJobId,
  completedAt,
  needsTicketNum: false,
  isCourier: movementJobId === 11,
  isPaxReg: false,
});
const charge = (name: string, more: Partial<Charge> = {}): Charge => ({
  chargeBasis: ChargeBasis.FLAT_RATE,
  name,
  driverRate: 1,
  passengerRate: 1,
  accountRate: 0,
  ...more,
});

/** Two journeys: both are picked up before the first is dropped off. */
const shared = (more: JobRecord = {}) =>
  ActiveJob.init({
    id: 9,
    isSharedJob: true,
    movements: [movement(10), movement(11)],
    stops: [stop(PICKUP, 0), stop(PICKUP, 1), stop(DROPOFF, 0), stop(DROPOFF, 1)],
    ...more,
  });

describe('ActiveJob', () => {
  it('is never an offer, and starts at its first stop', () => {
    expect(ActiveJob.init({ jobProgression: OFFER })).toMatchObject({
      jobProgression: ACCEPTED,
      currentDestinationIndex: 0,
      authFailureAction: AuthFailureAction.NONE,
      isFlagDownJob: false,
    });
  });

  it('is the same job after it was stored', () => {
    const arrivedTime = new Date('2026-01-02T03:04:05Z');
    const job = shared({
      time: new Date('2026-01-02T03:00:00Z'),
      acceptedTime: new Date('2026-01-02T02:50:00Z'),
      stops: [stop(PICKUP, 0, { arrivedTime }), stop(DROPOFF)],
      charges: [[charge('Fare')], []],
      distance: [1, 2],
    });
    // Storing goes through JSON, where a `Date` becomes a string, so the stop's arrival time has
    // to come back as a `Date`. The charge lists must be equal in content but not the same
    // objects.
    const copy = job.copy();
    expect(copy.serialize()).toEqual(job.serialize());
    expect(copy.stops?.[0].arrivedTime).toEqual(arrivedTime);
    expect(copy.charges?.[0]).not.toBe(job.charges?.[0]);
  });

  // The shared job has four stops, at 0 to 3, so index 4 leaves it without a current stop.
  it.each([
    ['a job', shared(), true],
    ['no job', null, false],
    ['a job past its last stop', shared({ currentDestinationIndex: 4 }), false],
    ['a job without stops', ActiveJob.init({ id: 1 }), false],
  ])('tells whether %s can be taken up again', (_, job, expected) => {
    expect(isActiveJobWithStop(job)).toBe(expected);
  });

  describe('with several movements', () => {
    // Stop 1 belongs to movement 1, so the value lands in the second slot. The untouched slot
    // holds 0 for a distance and null for the other fields. An empty charge list is one movement's
    // list here, not a list of no movements.
    it.each<[keyof JobRecord, unknown, unknown]>([
      ['distance', 250, [0, 250]],
      ['paymentMethod', PaymentMethod.CASH, [null, PaymentMethod.CASH]],
      ['isAAMsgSent', true, [null, true]],
      ['charges', [], [null, []]],
    ])('writes %s for the current one', (field, value, stored) => {
      // The single value is left from the time when the job had one movement.
      const job = shared({ currentDestinationIndex: 1, [field]: 5 });
      // Both ways of writing start from the same job: `withChanges` has to come first, because the
      // assignment then changes that job itself.
      const changed = job.withChanges({ [field]: value });
      Object.assign(job, { [field]: value });
      expect(job.serialize()[field]).toEqual(stored);
      expect(changed.serialize()[field]).toEqual(stored);
    });

    it('reads the current one, and nothing from a value that belongs to none', () => {
      // The distance has one entry per movement, but the single `true` has no owner on a shared
      // job and therefore reads as false.
      const job = shared({ currentDestinationIndex: 1, distance: [100, 250], showFareDuringJob: true });
      expect(job.distance).toBe(250);
      expect(job.showFareDuringJob).toBe(false);
      // Stop 2 is the drop-off of movement 0, so moving the index alone switches the reading from
      // 250 to 100.
      job.currentDestinationIndex = 2;
      expect(job.distance).toBe(100);
    });

    // At stop 2 the step decides whose progress counts. On board, the stop before it is the one
    // served: movement 11 with one stop done, so 2 × 1 = 2. On arrival it is stop 2 itself:
    // movement 10 with its pickup done, so 2 × 1 + 1 = 3.
    it.each([
      [1, ARRIVED, 11, 1],
      [2, POB, 11, 2],
      [2, ARRIVED, 10, 3],
      [2, PAY, 11, 2],
      [0, ACCEPTED, 10, 0],
    ])(
      'counts progress at stop %i, step %i within the movement being served',
      (index, step, movementJobId, progress) => {
        const job = shared({ currentDestinationIndex: index, jobProgression: step });
        expect(job.progress).toEqual({ id: 9, movementJobId, progress });
      },
    );

    it('takes them apart', () => {
      // Passengers and notes are matched to the stops by index, so movement 1 gets the entries at
      // 1 and 3, both Ben. Charges, payment method and the standard-charges flag are matched by
      // movement instead.
      const job = shared({
        passengers: [{ name: 'Ada' }, { name: 'Ben' }, { name: 'Ada' }, { name: 'Ben' }],
        driverNotes: ['a', 'b'],
        charges: [[charge('A')], [charge('B')]],
        paymentMethod: [PaymentMethod.CASH, PaymentMethod.CARD],
        shouldUseStandardCharges: [false, true],
        currentDestinationIndex: 1,
      });
      expect(job.splitSharedJob()).toHaveLength(2);
      expect(job.currentMovement).toMatchObject({
        id: 11,
        stops: [{ order: PICKUP }, { order: DROPOFF }],
        passengers: [{ name: 'Ben' }, { name: 'Ben' }],
        driverNotes: ['b'],
        charges: [{ name: 'B' }],
        paymentMethod: PaymentMethod.CARD,
        shouldUseStandardCharges: true,
      });
      expect(job.isCourier).toBe(true);
    });
  });

  describe('withChanges', () => {
    it('keeps every record that it does not change', () => {
      const job = shared({ time: new Date(), charges: [[charge('A')], [charge('B')]], distance: [1, 2] });
      const changed = job.withChanges({ distance: 5, jobProgression: ARRIVED });
      expect(changed).toMatchObject({ distance: 5, jobProgression: ARRIVED });
      expect(job).toMatchObject({ distance: 1, jobProgression: ACCEPTED });
      // `toBe` compares identity: an equal copy would fail, since work on a stop in the old job
      // would no longer reach the new one.
      for (const field of ['stops', 'movements', 'time', 'charges'] as const) {
        expect(changed[field]).toBe(job[field]);
      }
    });

    // A flat list, even an empty one, replaces the charges of the current movement, which is the
    // first here. A list of lists replaces those of all movements, and a null in it clears that
    // movement's charges instead of keeping A.
    it.each<[string, Charge[] | (Charge[] | null)[], string[][]]>([
      ['of the current movement', [charge('C')], [['C'], ['B']]],
      ['of no movement', [], [[], ['B']]],
      ['of all movements', [[charge('C')], [charge('D')]], [['C'], ['D']]],
      ['of some movements', [null, [charge('D')]], [[], ['D']]],
    ])('takes the charges %s', (_, charges, expected) => {
      const job = shared({ charges: [[charge('A')], [charge('B')]] }).withChanges({ charges });
      const names = job.splitSharedJob().map((part) => (part.charges ?? []).map(({ name }) => name));
      expect(names).toEqual(expected);
    });
  });

  // The number is twice the stops done, plus one on arrival: arrived at stop 1 gives 2 × 1 + 1 =
  // 3, and on board towards stop 2 gives 2 × 2 = 4. Paying does not raise it.
  it.each([
    [ARRIVED, 0, 1],
    [POB, 1, 2],
    [ARRIVED, 1, 3],
    [POB, 2, 4],
    [PAY, 2, 4],
  ])('reports a plain job at step %i, stop %i as %i', (jobProgression, currentDestinationIndex, progress) => {
    const job = ActiveJob.init({
      id: 7,
      jobProgression,
      currentDestinationIndex,
      movements: [movement(7)],
      stops: [stop(PICKUP), stop(VIA), stop(DROPOFF)],
    });
    // `toEqual` ignores keys that are undefined, so the `movementJobId` that a plain job leaves
    // unset does not matter.
    expect(job.progress).toEqual({ id: 7, progress });
  });

  // The number before the expected step is the movement's `completedAt`. While it is 0 the
  // movement counts as not completed, and paying leads back to paying. With 1, the stop after the
  // current one decides: none ends the job, a drop-off means passengers are still on board, a
  // pickup starts the approach anew.
  it.each([
    ['accepted', ACCEPTED, 0, [PICKUP, DROPOFF], 0, ARRIVED],
    ['arrived', ARRIVED, 0, [PICKUP, DROPOFF], 0, POB],
    ['on the way to a via', POB, 1, [PICKUP, VIA, DROPOFF], 0, ARRIVED],
    ['on the way to the drop-off', POB, 1, [PICKUP, DROPOFF], 0, PAY],
    ['paying', PAY, 1, [PICKUP, DROPOFF], 0, PAY],
    ['paid', PAY, 1, [PICKUP, DROPOFF], 1, DONE],
    ['paid with another drop-off to come', PAY, 1, [PICKUP, DROPOFF, DROPOFF], 1, POB],
    ['paid with another pickup to come', PAY, 1, [PICKUP, DROPOFF, PICKUP], 1, ACCEPTED],
    ['done', DONE, 1, [PICKUP, DROPOFF], 1, undefined],
  ])('leads on from %s', (_, jobProgression, currentDestinationIndex, orders, completedAt, next) => {
    const stops = orders.map((order) => stop(order));
    const movements = [movement(7, completedAt)];
    const job = ActiveJob.init({ jobProgression, currentDestinationIndex, stops, movements });
    expect(job.nextJobState).toBe(next);
  });

  // A blank note at the stop's own index counts as no note, without a fallback. Past the end of
  // the list the job's single non-blank note is used, and with two such notes there is none to
  // choose.
  it.each([
    [[' ', 'N'], 0, undefined],
    [[' ', 'N'], 1, '"N"'],
    [[' ', 'N'], 2, '"N"'],
    [['M', 'N'], 2, undefined],
    [undefined, 0, undefined],
  ])('reads of the notes %j at stop %i: %s', (driverNotes, currentDestinationIndex, expected) => {
    expect(ActiveJob.init({ driverNotes, currentDestinationIndex }).currentDriverNotes).toBe(expected);
  });

  it('takes added charges once, and leaves the job and the lists alone', () => {
    const job = ActiveJob.init({ charges: [charge('Booking'), charge('Fare')] });
    // "BOOKING" matches "Booking" whatever the case, so the job's own charge keeps its name and
    // merely takes over the standard mark. "Card" has no match and is appended as a copy.
    const standard = [charge('BOOKING', { isStdCharge: true }), charge('Card', { isStdCharge: true })];
    const charges = job.copyWithAddedCharges(standard, undefined).charges ?? [];
    expect(charges.map(({ name, isStdCharge }) => [name, isStdCharge])).toEqual([
      ['Booking', true],
      ['Fare', undefined],
      ['Card', true],
    ]);
    expect(charges[2]).not.toBe(standard[1]);
    expect(job.charges).toHaveLength(2);
  });

  it.each<[string, JobRecord, number, string]>([
    ['its amount', {}, 2.5, '(£2.50)'],
    ['nothing when it is worth nothing', {}, 0, ''],
    ['nothing before the destination is known', { initialAsDirectedPricedAtPD: true }, 2.5, ''],
  ])('shows of a charge %s', (_, record, amount, expected) => {
    // The only stop is a pickup, so the last row also expects a job without a drop-off to count as
    // one whose destination is still open.
    const job = ActiveJob.init({ stops: [stop(PICKUP)], ...record });
    const calculator = { calculateCharge: () => amount };
    expect(job.getChargeDriverValue(calculator, charge('Fare'), '£', 'en-GB')).toBe(expected);
  });
});
