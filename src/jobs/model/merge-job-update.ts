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
import { hasSamePassenger, pairStops } from './stop-pairs';

/**
 * The driver's job with what the server says anew about it. How far the driver has come, what was measured and
 * decided on the way, and whatever the update leaves out stay as they were.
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
    followStops(job, local, origins, now);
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
    job.jobProgression === JobProgression.PAY &&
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

/** What the driver knows and has done at a stop goes with it, and so does the driver's place on the way. */
function followStops(job: ActiveJob, local: ActiveJob, origins: readonly number[], now: Date): void {
  const stops = job.stops ?? [];
  const pairs = pairStops(stops, local.stops ?? [], origins);
  const reached = local.stops?.slice(0, local.currentDestinationIndex + 1) ?? [];
  const isReached = (old: JobStop | undefined) => !!old && reached.includes(old);
  for (const [stop, old] of pairs) {
    stop.key = old.key;
    if (isReached(old)) {
      const { arrivedTime, countIn, countOut, unsent } = old;
      Object.assign(stop, { arrivedTime, countIn, countOut, unsent });
      keepDecision(stop, old);
    }
  }

  const isPassed = (old: JobStop | undefined) => isReached(old) && old !== local.currentStop;
  const next = stops.findIndex((stop) => !isPassed(pairs.get(stop)));
  job.currentDestinationIndex = next < 0 ? Math.max(0, stops.length - 1) : next;

  const stop = job.currentStop;
  if (!stop || pairs.get(stop) === local.currentStop) {
    return;
  }
  if (origins[stop.movementOrdinal] !== (local.movementOrdinal ?? 0)) {
    job.jobProgression = stop.order === StopOrder.DROPOFF ? JobProgression.POB : JobProgression.ACCEPTED;
  } else if (stop.order !== StopOrder.DROPOFF && job.jobProgression === JobProgression.PAY) {
    // The journey goes on from where it was to end.
    job.jobProgression = JobProgression.ARRIVED;
    stop.arrivedTime = now;
  }
}

/** Whether the passenger is there, as far as the driver has been to the stop and decided. */
function keepDecision(stop: JobStop, old: JobStop): void {
  const { isPresent, absenceReason, prevIsPresent, prevAbsenceReason } = old.paxRegDetails ?? {};
  if (stop.paxRegDetails && typeof isPresent === 'boolean' && hasSamePassenger(stop, old)) {
    Object.assign(stop.paxRegDetails, { isPresent, absenceReason, prevIsPresent, prevAbsenceReason });
  }
}
