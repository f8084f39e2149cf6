import {
  ActiveJob,
  AuthFailureAction,
  JobProgression,
  JobRecord,
  JobStop,
  PaxRegDetails,
  PaymentMethod,
  StopOrder,
} from './active-job';
import { mergeJobUpdate } from './merge-job-update';

const { ACCEPTED, ARRIVED, POB, PAY, DONE } = JobProgression;
const orders: Record<string, StopOrder> = {
  '+': StopOrder.PICKUP,
  '~': StopOrder.VIA,
  '-': StopOrder.DROPOFF,
};

/** A job by its stops: "+A5" is the pickup at A of journey 5, "-B5" its drop-off at B, "~V5" a via. */
const route = (id: number, text: string): JobRecord & { stops: JobStop[] } => {
  const stops = text.split(' ');
  const journeys = [...new Set(stops.map((stop) => Number(stop[2])))];
  return {
    id,
    isSharedJob: journeys[0] !== id,
    movements: journeys.map((movementJobId) => ({
      movementJobId,
      needsTicketNum: false,
      isCourier: false,
      isPaxReg: false,
    })),
    stops: stops.map((stop) => ({
      order: orders[stop[0]],
      address: stop[1],
      movementOrdinal: journeys.indexOf(Number(stop[2])),
    })),
  };
};

describe('mergeJobUpdate', () => {
  it('keeps what was done on the way, and whatever the update leaves out', () => {
    const job = ActiveJob.init({
      ...route(5, '+A5 -B5'),
      generationId: 2,
      jobProgression: POB,
      currentDestinationIndex: 1,
      distance: 900,
      displayTime: 'Now',
      repriceRequested: true,
    });
    const arrival = { arrivedTime: new Date(1000), countIn: 2, countOut: 0 };
    Object.assign(job.stops?.[0] ?? {}, arrival);

    const merged = mergeJobUpdate(job, { ...route(5, '+A5 -Z5'), asDirectedPricedAtPD: true });
    expect(merged).toMatchObject({
      generationId: 3,
      distance: 900,
      displayTime: 'Now',
      repriceOnComplete: true,
    });
    expect(merged.stops).toMatchObject([{ address: 'A', ...arrival }, { address: 'Z' }]);
    expect(mergeJobUpdate(merged, { generationId: 7 })).toMatchObject({
      generationId: 7,
      stops: merged.stops,
    });
  });

  it.each([
    ['a street hire gets its number', [0, '+A0 -B0', 1, POB, 9], [5, '+A5 -B5'], 'B POB', 9],
    ['a via comes before the end', [5, '+A5 -B5', 1, PAY, 9], [5, '+A5 ~V5 -B5'], 'V ARRIVED', 9],
    ['a via comes later', [5, '+A5 -B5', 0, ARRIVED, 0], [5, '+A5 ~V5 -B5'], 'A ARRIVED', 0],
    ['the end comes closer', [5, '+A5 ~V5 -B5', 2, POB, 9], [5, '+A5 -B5'], 'B POB', 9],
    [
      'the job joins another',
      [5, '+A5 -B5', 1, POB, 9],
      [8, '+A5 +C6 -B5 -D6'],
      'C ACCEPTED',
      [9, undefined],
    ],
    ['the driver stands at a via that goes', [5, '+A5 ~V5 -B5', 1, ARRIVED, 9], [5, '+A5 -B5'], 'B POB', 9],
    [
      'the pickup where the driver stands goes',
      [5, '+A5 +C5 -B5', 0, ARRIVED, 0],
      [5, '+C5 -B5'],
      'C ACCEPTED',
      0,
    ],
    [
      'a stop goes that is behind',
      [8, '+A5 ~V5 +C6 -B5 -D6', 2, POB, [9, 0]],
      [8, '+A5 +C6 -B5 -D6'],
      'C POB',
      [9, 0],
    ],
    ['nobody is on board any more', [8, '+A5 +C6 -B5 -D6', 1, POB, [9, 0]], [6, '+C6 -D6'], 'C ACCEPTED', 0],
    [
      'the control centre did not know who is on board',
      [5, '+A5 -B5', 1, POB, 9],
      [8, '+C6 +A5 -B5 -D6'],
      'C ACCEPTED',
      [undefined, 9],
    ],
    ['the first journey leaves', [8, '+A5 +C6 -B5 -D6', 2, POB, [9, 4]], [8, '+C6 -D6'], 'D POB', [4]],
    ['one is left', [8, '+A5 +C6 -B5 -D6', 1, ARRIVED, [9, 0]], [5, '+A5 -B5'], 'B POB', 9],
    [
      'a third journey joins',
      [8, '+A5 +C6 -B5 -D6', 3, PAY, [9, 4]],
      [8, '+A5 +C6 -B5 -D6 +E7 -F7'],
      'D PAY',
      [9, 4, undefined],
    ],
  ] as const)('goes on from the right place when %s', (_, before, after, place, distances) => {
    const [id, stops, currentDestinationIndex, jobProgression, distance] = before;
    const job = ActiveJob.init({
      ...route(id, stops),
      ...(id === 0 && { id: undefined, movements: undefined }),
      currentDestinationIndex,
      jobProgression,
      distance: distance as number,
    });
    const merged = mergeJobUpdate(job, route(after[0], after[1]));
    expect(`${merged.currentStop?.address} ${JobProgression[merged.jobProgression]}`).toBe(place);
    expect(merged.serialize().distance).toEqual(distances);
  });

  it.each([
    ['the job joins another', '+A5 -B5', '+A5 +C6 -D6 -B5', '+A5 ? ? -B5'],
    ['the drop-offs change places', '+A5 +C6 -B5 -D6', '+A5 +C6 -D6 -B5', '+A5 +C6 -D6 -B5'],
    ['an address is corrected', '+A5 ~V5 -B5', '+A5 ~W5 -B5', '+A5 ~V5 -B5'],
    ['a via comes in as well', '+A5 -B5', '+Z5 ~V5 -B5', '+A5 ? -B5'],
    ['another via comes before', '+A5 ~V5 -B5', '+A5 ~W5 ~V5 -B5', '+A5 ? ~V5 -B5'],
    ['another via takes its place', '+A5 ~V5 ~W5 -B5', '+A5 ~W5 ~X5 -B5', '+A5 ~W5 ? -B5'],
    ['the way leads back to its beginning', '+A5 ~V5 -A5', '+A5 -A5', '+A5 -A5'],
    ['two journeys lead the same way', '+A5 +A6 -B5 -B6', '+A6 -B6', '+A6 -B6'],
  ])('knows each stop again when %s', (_, before, after, keys) => {
    const job = ActiveJob.init(route(8, before));
    before.split(' ').forEach((key, index) => Object.assign(job.stops?.[index] ?? {}, { key }));
    const merged = mergeJobUpdate(job, route(8, after));
    expect(merged.stops?.map(({ key = '?' }) => key).join(' ')).toBe(keys);
  });

  it.each([
    ['+A5 +C6 -B5 -D6', '+A5 -B5', DONE],
    ['+A5 +C6 -B5 -D6', '+A5 ~X5 ~Y5 -Z5', DONE],
    ['+A5 -B5 -C5', '+A5 -B5 -Z5', POB],
  ])('ends the ride of %s with %s once all is paid and nobody is on board', (before, after, step) => {
    const job = ActiveJob.init({ ...route(8, before), jobProgression: POB });
    job.currentDestinationIndex = before.split(' ').length - 1;
    Object.assign(job.movements?.[0] ?? {}, { completedAt: 1 });
    expect(mergeJobUpdate(job, route(8, after)).jobProgression).toBe(step);
  });

  it('leaves what is behind there, with its notes and passengers, wherever the update lists it', () => {
    const job = ActiveJob.init({ ...route(5, '+A5 -B5'), jobProgression: POB, currentDestinationIndex: 1 });
    const merged = mergeJobUpdate(job, {
      ...route(8, '+C6 +A5 -B5 -D6'),
      driverNotes: ['c', 'a'],
      passengers: ['Cy', 'Ann', 'Ann', 'Cy'].map((name) => ({ name })),
    });
    expect(merged.stops?.map(({ address }) => address)).toEqual(['A', 'C', 'B', 'D']);
    expect(merged.driverNotes).toEqual(['a', 'c', undefined, undefined]);
    expect(merged.passengers?.map(({ name }) => name)).toEqual(['Ann', 'Cy', 'Ann', 'Cy']);
  });

  it.each([
    ['somebody has joined', '+A5 -B5', '+A5 +C6 -B5 -D6', 'ABCD'],
    ['somebody else goes another way', '+A5 +C6 -B5 -D6', '+A5 +C6 ~V6 -B5 -D6', 'ACBVD'],
    ['somebody else gets out first', '+A5 +C6 -B5 -D6', '+A5 +C6 -D6 -B5', 'ACBD'],
  ])('has whoever gets out pay before the driver goes on when %s', (_, before, after, order) => {
    const local = ActiveJob.init({
      ...route(8, before),
      currentDestinationIndex: before.split(' ').indexOf('-B5'),
      jobProgression: PAY,
    });
    const merged = mergeJobUpdate(local, route(8, after));
    expect(merged).toMatchObject({ currentStop: { address: 'B' }, jobProgression: PAY });
    expect(merged.stops?.map(({ address }) => address).join('')).toBe(order);
  });

  it('keeps of the parcels what the driver has counted, and where the update says nothing of them', () => {
    const count = (text: string, ...counts: (number | undefined)[]) => {
      const job = route(5, text);
      counts.forEach((countIn, index) => Object.assign(job.stops[index], { countIn }));
      return job;
    };
    const before = count('+A5 ~V5 -B5', 2, 3, 0);
    before.stops[0].isCounted = true;
    const job = ActiveJob.init({ ...before, jobProgression: POB, currentDestinationIndex: 1 });
    const countsAfter = (update: JobRecord) =>
      mergeJobUpdate(job, update).stops?.map(({ countIn }) => countIn);
    expect(countsAfter(count('+A5 ~V5 -B5', 7, 8, 9))).toEqual([2, 8, 9]);
    expect(countsAfter(count('+A5 ~W5 ~V5 -B5', 7, 5, 8, 9))).toEqual([2, 5, 8, 9]);
    expect(countsAfter(route(5, '+A5 ~W5 ~V5 -B5'))).toEqual([2, 0, 3, 0]);
  });

  it('takes each decision of the register over to the same passenger once', () => {
    const register = (...passengers: PaxRegDetails[]) => {
      const job = route(5, '+A5 +B5 +C5 -D5');
      passengers.forEach((paxRegDetails, index) =>
        Object.assign(job.stops[index], { isPaxReg: true, paxRegDetails }),
      );
      return job;
    };
    const decided = register(
      { uid: 1, name: 'Ann', isPresent: false, absenceReason: 'Ill' },
      { uid: 0, name: 'Bo', isPresent: true },
      { uid: 0, name: 'Cy' },
    );
    const job = ActiveJob.init({ ...decided, currentDestinationIndex: 2, jobProgression: ACCEPTED });
    const update = register({ uid: 0, name: 'BO' }, { uid: 1 }, { uid: 0, name: 'Bo' });
    const presence = mergeJobUpdate(job, update).stops?.map((stop) => stop.paxRegDetails?.isPresent);
    expect(presence).toEqual([true, false, undefined, undefined]);
  });

  it.each([
    ['one of them is not coming', ARRIVED, 'Ann Bo', 'Bo ARRIVED'],
    ['somebody else is coming too', ARRIVED, 'Di Ann Bo Cy', 'Cy ARRIVED'],
    ['they are listed in another order', ARRIVED, 'Cy Ann Bo', 'Bo ARRIVED'],
    ['somebody else is coming on the way there', ACCEPTED, 'Di Ann Bo Cy', 'Di ACCEPTED'],
    ['nobody is coming', ARRIVED, '', 'School ACCEPTED'],
  ])('has the driver at the place where passengers get in together when %s', (_, step, after, place) => {
    const pickups = (names: string) => {
      const passengers = names.split(' ').filter(Boolean);
      const job = route(5, [...passengers.map(() => '+A5'), '+B5', '-C5'].join(' '));
      passengers.forEach((name, index) =>
        Object.assign(job.stops[index], { isPaxReg: true, paxRegDetails: { uid: 0, name } }),
      );
      Object.assign(job.stops[passengers.length], { paxRegDetails: { uid: 0, name: 'School' } });
      return job;
    };
    const job = ActiveJob.init({ ...pickups('Ann Bo Cy'), jobProgression: step });
    job.currentDestinationIndex = step === ARRIVED ? 2 : 0;
    Object.assign(job.currentStop ?? {}, { key: 'asked' });
    const { currentStop, jobProgression } = mergeJobUpdate(job, pickups(after));
    expect(`${currentStop?.paxRegDetails?.name} ${JobProgression[jobProgression]}`).toBe(place);
    // Whoever was asked about them there need not be asked again.
    expect(currentStop?.key).toBe(jobProgression === ARRIVED ? 'asked' : undefined);
  });

  it.each<[string, JobRecord, boolean]>([
    ['the address is corrected', route(5, '+A5 -Z5'), true],
    ['the journey joins another', route(8, '+A5 -B5 +C6 -D6'), true],
    ['another journey is to come first', route(8, '+A5 +C6 -B5 -D6'), true],
    ['somebody else gets out later', route(5, '+A5 -B5 -C5'), false],
    ['it is paid in another way', { paymentMethod: PaymentMethod.CASH }, false],
  ])('knows whether the booked card and a choice after that still hold when %s', (_, update, isKept) => {
    const bookedCard = { askedAt: 1000 };
    const { PAY_CASH, NONE } = AuthFailureAction;
    const job = ActiveJob.init({
      ...route(5, '+A5 -B5'),
      paymentMethod: PaymentMethod.CARD,
      authFailureAction: PAY_CASH,
      jobProgression: PAY,
      currentDestinationIndex: 1,
    });
    Object.assign(job.movements?.[0] ?? {}, { bookedCard });
    const { movements, authFailureAction } = mergeJobUpdate(job, update);
    expect(movements?.map((movement) => movement.bookedCard).filter(Boolean)).toEqual(
      isKept ? [bookedCard] : [],
    );
    expect(authFailureAction).toBe(isKept ? PAY_CASH : NONE);
  });

  it.each([
    ['another card', { cardNumber: '**** 5555', expiryDate: '12/27' }],
    ['the card with its date corrected', { cardNumber: '**** 4242', expiryDate: '12/29' }],
  ])('has %s charged, whatever the driver chose after the last was declined', (_, cardDetails) => {
    const job = ActiveJob.init({
      ...route(5, '+A5 -B5'),
      cardDetails: { cardNumber: '**** 4242', expiryDate: '12/27' },
      jobProgression: PAY,
      authFailureAction: AuthFailureAction.PAY_CASH,
    });
    expect(mergeJobUpdate(job, { cardDetails }).authFailureAction).toBe(AuthFailureAction.NONE);
  });
});
