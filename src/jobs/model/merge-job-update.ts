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
  PaxRegDetails,
  StopOrder,
} from './job-record';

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
    keepProgress(job, local, origins, now);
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

/** Finds the driver's place in the new run of stops, and takes over what happened at the stops so far. */
function keepProgress(job: ActiveJob, local: ActiveJob, origins: readonly number[], now: Date): void {
  const stops = job.stops ?? [];
  const isStillThere = ({ movementOrdinal }: JobStop) => origins.includes(movementOrdinal);
  const before = local.stops ?? [];
  const passed = before.slice(0, local.currentDestinationIndex).filter(isStillThere).length;
  job.currentDestinationIndex = Math.max(0, Math.min(passed, stops.length - 1));

  const remaining = before.filter(isStillThere);
  const decided = decisionsOf(local);
  stops.slice(0, job.currentDestinationIndex + 1).forEach((stop, index) => {
    const old = remaining.at(index);
    if (old) {
      const { arrivedTime, countIn, countOut, unsent } = old;
      Object.assign(stop, { arrivedTime, countIn, countOut, unsent });
      takeDecision(stop, decided);
    }
  });

  const stop = job.currentStop;
  if (stop && origins[stop.movementOrdinal] !== (local.movementOrdinal ?? 0)) {
    job.jobProgression = stop.order === StopOrder.DROPOFF ? JobProgression.POB : JobProgression.ACCEPTED;
  } else if (stop && stop.order !== StopOrder.DROPOFF && job.jobProgression === JobProgression.PAY) {
    // The journey goes on from where it was to end.
    job.jobProgression = JobProgression.ARRIVED;
    stop.arrivedTime = now;
  }
}

/** The register stops that the driver has been to and decided about. */
function decisionsOf(job: ActiveJob): JobStop[] {
  return (job.stops ?? [])
    .slice(0, job.currentDestinationIndex + 1)
    .filter((stop) => stop.isPaxReg && typeof stop.paxRegDetails?.isPresent === 'boolean');
}

/** Takes over whether the passenger is there. Each decision counts once, for a passenger may have several stops. */
function takeDecision(stop: JobStop, decided: JobStop[]): void {
  const details = stop.isPaxReg && stop.paxRegDetails;
  const index = decided.findIndex(
    (old) =>
      details &&
      !!old.isPaxRegDropOff === !!stop.isPaxRegDropOff &&
      old.paxRegDetails &&
      isSamePassenger(old.paxRegDetails, details),
  );
  if (details && index >= 0) {
    const [{ paxRegDetails }] = decided.splice(index, 1);
    const { isPresent, absenceReason, prevIsPresent, prevAbsenceReason } = paxRegDetails ?? {};
    Object.assign(details, { isPresent, absenceReason, prevIsPresent, prevAbsenceReason });
  }
}

/** By the account user, or by the name where the passenger has none. */
export function isSamePassenger(a: PaxRegDetails, b: PaxRegDetails): boolean {
  if (a.uid || b.uid) {
    return a.uid === b.uid;
  }
  return !!a.name && a.name.toLowerCase() === b.name?.toLowerCase();
}
