import type { ActiveJob } from '../../jobs/model/active-job';
import { ChipAndPinDetails, JobProgression, JobRecord, PaymentMethod } from '../../jobs/model/job-record';
import type { SumupTransactionStatus } from '../../platform/sumup-terminal';
import type { PaidByCard } from './card-payment';
import { SumupErrorCode } from './terminal-error';

/** One try to charge a passenger's card. */
export interface CardAttempt {
  /** The number that the passenger's journey was booked under: it stays when journeys are put together. */
  readonly journey: number;
  /** From 1 on. */
  readonly number: number;
  /** The terminal says that it has the money. */
  readonly isAuthorised?: boolean;
}

/** A payment as the terminal has it on record. */
export interface TransactionDetails {
  readonly transactionStatus: SumupTransactionStatus | undefined;
  readonly amount: number;
  readonly cardNumber: string;
  readonly cardExpDate: string;
  readonly deviceId: string;
  readonly authCode: string;
}

/** The terminal finds a payment again by this. */
export function foreignTxId({ journey, number }: CardAttempt): string {
  return `J${journey}${number > 1 ? `x${number - 1}` : ''}`;
}

/** What the passenger finds on the receipt. */
export function titleOf({ journey, number }: CardAttempt): string {
  return `Job ${journey}${number > 1 ? ` x${number - 1}` : ''}`;
}

/** The journey that is being paid. Without a number there is none yet, and no card payment. */
export function journeyOf({ movementJobId, id }: ActiveJob): number {
  return movementJobId ?? id ?? 0;
}

/** Whether the driver still has to end this journey. */
export function isToBePaid(job: ActiveJob | null, journey: number): boolean {
  const ordinal = job ? ordinalOf(job, journey) : -1;
  // One with several drop-offs is completed at each.
  return !!job && ordinal >= 0 && (journeyOf(job) === journey || !job.movements?.at(ordinal)?.completedAt);
}

/** Whether this journey is the one to be paid now, and its passenger may take a card in place of cash. */
export function isPayable(job: ActiveJob | null, journey: number): job is ActiveJob {
  return (
    job?.jobProgression === JobProgression.PAY &&
    job.paymentMethod === PaymentMethod.CASH &&
    journeyOf(job) === journey
  );
}

/** What a passenger's card has paid, as far as the terminal has told. */
export function paidByCard(details: ChipAndPinDetails | null | undefined): PaidByCard | undefined {
  return details?.cardAuthState === 'SUCCESSFUL'
    ? { kind: 'paid', amount: Number(details.chipPinAuthAmount) / 100, authCode: details.chipPinAuthText }
    : undefined;
}

/** What the terminal has done for one of the job's passengers. */
export function detailsOf(job: ActiveJob, journey: number): ChipAndPinDetails {
  return allDetails(job)[ordinalOf(job, journey)] ?? noDetails;
}

/** Whether the terminal has charged the card of the present passenger, or may have. */
export function isCharged(job: ActiveJob): boolean {
  return (
    !!paidByCard(job.chipAndPinDetails) ||
    !!job.openCardAttempts?.some(({ journey }) => journey === journeyOf(job))
  );
}

/** Whether a job went before it was told how the present passenger, whose card may be charged, has paid. */
export function isForgotten(last: ActiveJob, now: ActiveJob | null): boolean {
  const isReported =
    last.jobProgression === JobProgression.DONE ||
    !!last.movements?.[last.movementOrdinal ?? -1]?.completedAt;
  return isCharged(last) && !isReported && !(now && ordinalOf(now, journeyOf(last)) >= 0);
}

/**
 * What has to be accounted for before a card is charged: each earlier attempt on this journey, the newest first, and
 * those on others that are still open.
 */
export function attemptsBefore(job: ActiveJob, journey: number): CardAttempt[] {
  const open = job.openCardAttempts ?? [];
  const { chipPinAuthAttempts: count, paidAttempt } = detailsOf(job, journey);
  const own = Array.from({ length: count }, (_, index) => {
    const attempt = { journey, number: count - index };
    const isAuthorised = attempt.number === paidAttempt;
    return open.find((other) => isSame(other, attempt)) ?? { ...attempt, isAuthorised };
  });
  return [...own, ...open.filter((other) => !own.includes(other))];
}

export function nextAttempt(job: ActiveJob, journey: number): CardAttempt {
  return { journey, number: detailsOf(job, journey).chipPinAuthAttempts + 1 };
}

// What each step changes on the job.

export function begun(job: ActiveJob, attempt: CardAttempt): JobRecord {
  return {
    ...withDetails(job, attempt.journey, { chipPinAuthAttempts: attempt.number }),
    openCardAttempts: [...(job.openCardAttempts ?? []), attempt],
  };
}

/** Also an attempt that was taken for settled is open again then. */
export function authorised(job: ActiveJob, attempt: CardAttempt): JobRecord {
  const open = job.openCardAttempts ?? [];
  const others = open.filter((other) => !isSame(other, attempt));
  const isOfJob = ordinalOf(job, attempt.journey) >= 0 || others.length < open.length;
  return isOfJob ? { openCardAttempts: [...others, { ...attempt, isAuthorised: true }] } : {};
}

/** Whether the passenger has paid by an attempt, and that was another one. */
export function isPaidByOther(job: ActiveJob, { journey, number }: CardAttempt): boolean {
  const { paidAttempt = number } = detailsOf(job, journey);
  return paidAttempt !== number;
}

/** There is an answer: a transaction, or that there is none. What another attempt has paid stays paid. */
export function answered(job: ActiveJob, attempt: CardAttempt, found?: TransactionDetails): JobRecord {
  const isSuccessful = found?.transactionStatus === 'SUCCESSFUL';
  return {
    ...(found &&
      (isSuccessful || !isPaidByOther(job, attempt)) &&
      withDetails(job, attempt.journey, {
        cardDetails: { cardNumber: found.cardNumber, expiryDate: found.cardExpDate },
        cardAuthState: found.transactionStatus,
        paidAttempt: isSuccessful ? attempt.number : undefined,
        chipPinAuthText: found.authCode,
        chipPinAuthDevice: found.deviceId,
        chipPinAuthAmount: isSuccessful ? String(Math.round(found.amount * 100)) : '0',
      })),
    openCardAttempts: job.openCardAttempts?.filter((other) => !isSame(other, attempt)),
  };
}

export function succeeded(job: ActiveJob, journey: number): JobRecord {
  const { chipPinAuthSuccesses } = detailsOf(job, journey);
  return withDetails(job, journey, { chipPinAuthSuccesses: chipPinAuthSuccesses + 1 });
}

export function failed(job: ActiveJob, journey: number, code: number): JobRecord {
  const { chipPinAuthNetworkFailures, chipPinAuthMiscFailures } = detailsOf(job, journey);
  return withDetails(
    job,
    journey,
    isNetworkFailure(code)
      ? { chipPinAuthNetworkFailures: chipPinAuthNetworkFailures + 1 }
      : { chipPinAuthMiscFailures: chipPinAuthMiscFailures + 1 },
  );
}

export function isNetworkFailure(code: number): boolean {
  return code === SumupErrorCode.NETWORK_ERROR || code === SumupErrorCode.GATEWAY_ERROR;
}

const noDetails: ChipAndPinDetails = {
  chipPinAuthAmount: '0.00',
  chipPinAuthText: '',
  chipPinAuthDevice: '',
  chipPinAuthAttempts: 0,
  chipPinAuthSuccesses: 0,
  chipPinAuthMiscFailures: 0,
  chipPinAuthNetworkFailures: 0,
};

function isSame(a: CardAttempt, b: CardAttempt): boolean {
  return a.journey === b.journey && a.number === b.number;
}

/** By movement ordinal. */
function allDetails(job: ActiveJob): (ChipAndPinDetails | null | undefined)[] {
  return [job.serialize().chipAndPinDetails].flat();
}

/** Nothing changes when the job doesn't carry the journey any more. */
function withDetails(job: ActiveJob, journey: number, changes: Partial<ChipAndPinDetails>): JobRecord {
  const ordinal = ordinalOf(job, journey);
  if (ordinal < 0) {
    return {};
  }
  const details = { ...detailsOf(job, journey), ...changes };
  const all = allDetails(job);
  return {
    chipAndPinDetails: job.isSharedJob
      ? Array.from({ length: job.sharedJobCount }, (_, index) => (index === ordinal ? details : all[index]))
      : details,
  };
}

/** -1 for a journey of another job. */
function ordinalOf({ movements, id }: ActiveJob, journey: number): number {
  return (movements ?? [{ movementJobId: id }]).findIndex(
    ({ movementJobId }) => (movementJobId ?? id) === journey,
  );
}
