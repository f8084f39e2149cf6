import { ActiveJob } from './active-job';
import { followWay } from './follow-way';
import { perMovementFields } from './job-fields';
import { onlyMovement } from './job-message-parser';
import {
  AuthFailureAction,
  JobMovement,
  JobProgression,
  JobRecord,
  MovementSlots,
  PaymentMethod,
} from './job-record';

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
    revision: local.revision + 1,
  });
  job.movements?.forEach((movement, ordinal) => {
    const { completedAt, hasTicketNum, bookedCard, isCardGivenUp } =
      local.movements?.[origins[ordinal]] ?? {};
    Object.assign(movement, { completedAt, hasTicketNum, bookedCard, isCardGivenUp });
  });
  if (update.stops) {
    followWay(job, local, origins, now);
  }
  const isSame = isSamePayment(job, local);
  if (!isSame || !hasSameCard(job, local)) {
    // A choice was about the card that was declined.
    job.authFailureAction = AuthFailureAction.NONE;
  }
  if (!isSame) {
    const journeys = job.splitSharedJob();
    job.movements?.forEach((movement, ordinal) => {
      const isByCard = journeys.at(ordinal)?.paymentMethod === PaymentMethod.CARD;
      movement.isCardGivenUp = !isByCard && (!!movement.bookedCard || movement.isCardGivenUp);
      movement.bookedCard = undefined;
    });
  }
  job.calcRepriceOnComplete(!!local.repriceRequested);
  return job;
}

/** A card that was declined may be valid under its number once its date is corrected. */
export function hasSameCard({ cardDetails: now }: ActiveJob, { cardDetails: before }: ActiveJob): boolean {
  return now?.cardNumber === before?.cardNumber && now?.expiryDate === before?.expiryDate;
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
