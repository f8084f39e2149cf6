import { ActiveJob } from './active-job';
import { perMovementFields } from './job-fields';
import { onlyMovement } from './job-message-parser';
import {
  AuthFailureAction,
  JobMovement,
  JobProgression,
  JobRecord,
  JobStop,
  MovementSlots,
  StopOrder,
} from './job-record';
import { hasSamePassenger, pairStops, StopPairs } from './stop-pairs';

const { ACCEPTED, ARRIVED, POB, PAY, DONE } = JobProgression;

/**
 * The driver's job with what the server says anew about it. How far the driver has come, what was measured and
 * decided on the way, and whatever the update leaves out stay as they were. It is done if every journey that is left is.
 */
export function mergeJobUpdate(local: ActiveJob, update: JobRecord, now = new Date()): ActiveJob {
  const movements = update.movements ?? local.movements ?? [onlyMovement(update.id)];
  const origins = originsOf(movements, local);
  const job = ActiveJob.init({
    ...local.serialize(),
    ...movementValues(local, update.isSharedJob ?? local.isSharedJob, origins),
    ...update,
    movements,
    generationId: update.generationId ?? local.generationId + 1,
    authFailureAction: AuthFailureAction.NONE,
  });
  job.movements?.forEach((movement, ordinal) => {
    const { completedAt, hasTicketNum, bookedCard } = local.movements?.[origins[ordinal]] ?? {};
    Object.assign(movement, { completedAt, hasTicketNum, bookedCard });
  });
  if (update.stops) {
    const pairs = pairStops(update.stops, local.stops ?? [], origins);
    keepWork(pairs, local);
    findPlace(job, local, pairs);
    job.jobProgression = findStep(job, local, pairs, origins);
    if (job.currentStop && job.jobProgression === ARRIVED) {
      job.currentStop.arrivedTime ??= now;
    }
  }
  if (!isSamePayment(job, local)) {
    job.movements?.forEach((movement) => (movement.bookedCard = undefined));
  }
  job.calcRepriceOnComplete(!!local.repriceRequested);
  return job;
}

/** Whether the driver is still ending the same journey, with no further stop or other way to pay. */
function isSamePayment(job: ActiveJob, local: ActiveJob): boolean {
  const [now, before] = [job.currentMovement, local.currentMovement];
  return (
    job.jobProgression === PAY &&
    now.id === before.id &&
    now.paymentMethod === before.paymentMethod &&
    now.stops?.length === before.stops?.length
  );
}

/**
 * For each movement as it is now the place that it had before, or -1. Where all numbers are new, as on a street hire
 * that gets its first one, it is still the same journey that the driver is on.
 */
function originsOf(movements: readonly JobMovement[], local: ActiveJob): number[] {
  const before = (local.movements ?? []).map(({ movementJobId }) => movementJobId);
  const origins = movements.map(({ movementJobId }) => before.indexOf(movementJobId));
  return origins.some((origin) => origin >= 0)
    ? origins
    : origins.map((_, ordinal) => (ordinal === 0 ? (local.movementOrdinal ?? 0) : -1));
}

/** What each movement has for itself, moved to where the movement is now: the metres of one must not price another. */
function movementValues(local: ActiveJob, isShared: boolean | undefined, origins: number[]): MovementSlots {
  const record = local.serialize();
  return Object.fromEntries(
    perMovementFields.map((field) => {
      const slot: unknown = record[field];
      const before = local.isSharedJob ? (Array.isArray(slot) ? (slot as unknown[]) : []) : [slot];
      const now = origins.map((origin) => before[origin]);
      return [field, isShared ? now : now[0]];
    }),
  );
}

/** What the driver has done at a stop, and what the phone knows it by, stay with it. */
function keepWork(pairs: StopPairs, { stops = [], currentDestinationIndex }: ActiveJob): void {
  for (const [stop, old] of pairs) {
    const { key, arrivedTime, unsent, isCounted, countIn, countOut } = old;
    Object.assign(stop, { key, arrivedTime, unsent });
    if (isCounted || stop.countIn === undefined) {
      Object.assign(stop, { isCounted, countIn, countOut });
    }
    keepDecision(stop, old, stops.indexOf(old) - currentDestinationIndex);
  }
}

/** Whether a passenger is there: what was decided at a stop behind stays, and else the driver's word. */
function keepDecision(stop: JobStop, old: JobStop, stopsAhead: number): void {
  const [details, decision] = [stop.paxRegDetails, old.paxRegDetails];
  if (details && decision?.isPresent !== undefined && hasSamePassenger(stop, old)) {
    const isDecidedAnew = details.isPresent !== undefined && stopsAhead > 0;
    if (stopsAhead < 0 || (decision.isDriversWord && !isDecidedAnew)) {
      stop.paxRegDetails = { ...decision, name: details.name };
    }
  }
}

/** The driver goes on with the first stop that is not behind. */
function findPlace(job: ActiveJob, local: ActiveJob, pairs: StopPairs): void {
  const { stops = [] } = job;
  const behind = stops.filter((stop) => isBehind(stop, local, pairs));
  moveToFront(job, behind);
  job.currentDestinationIndex = Math.max(0, Math.min(behind.length, stops.length - 1));
}

/** As far as before where the stop is still the same, else on the way there. */
function findStep(
  job: ActiveJob,
  local: ActiveJob,
  pairs: StopPairs,
  origins: readonly number[],
): JobProgression {
  const { stops = [], currentDestinationIndex, currentStop: stop } = job;
  const begun = stops.slice(0, currentDestinationIndex).map(({ movementOrdinal }) => movementOrdinal);
  const isOnBoard = ({ movementOrdinal }: JobStop) => begun.includes(movementOrdinal);
  const isEmpty = !stops.slice(currentDestinationIndex).some(isOnBoard);
  if (!stop || (pairs.get(stop) === local.currentStop && !(isEmpty && local.jobProgression === POB))) {
    return local.jobProgression;
  }
  if (isBehind(stop, local, pairs) && job.movements?.[stop.movementOrdinal].completedAt) {
    return DONE;
  }
  if (stop.order === StopOrder.DROPOFF) {
    return POB;
  }
  if (local.jobProgression === PAY && origins[stop.movementOrdinal] === (local.movementOrdinal ?? 0)) {
    // The journey goes on from where it was to end.
    return ARRIVED;
  }
  return isOnBoard(stop) ? POB : ACCEPTED;
}

function isBehind(
  stop: JobStop,
  { stops = [], currentDestinationIndex }: ActiveJob,
  pairs: StopPairs,
): boolean {
  const old = pairs.get(stop);
  return !!old && stops.indexOf(old) < currentDestinationIndex;
}

/** The control centre may not have known yet where the driver has been, and have put something else before. */
function moveToFront(job: ActiveJob, behind: readonly JobStop[]): void {
  const { stops = [], passengers, driverNotes } = job;
  const order = [...behind, ...stops.filter((stop) => !behind.includes(stop))];
  if (order.some((stop, index) => stop !== stops[index])) {
    const inOrder = <Item>(list: Item[]) => order.map((stop) => list[stops.indexOf(stop)]);
    job.stops = order;
    job.driverNotes = driverNotes && inOrder(driverNotes);
    job.passengers = job.isSharedJob && passengers ? inOrder(passengers) : passengers;
  }
}
