import { isEstablished } from '../data/accounts.ts';
import { places, roadMetres, type Place } from '../data/places.ts';
import { priceOf, stopsOf } from '../dispatch/job-templates.ts';
import { earningsOf, journeysOf, type Job, type JobState } from '../dispatch/job-book.ts';
import { asList, asText } from '../values.ts';
import type { World } from '../world.ts';

/** The payment methods as the portal counts them. */
export const PaymentFlag = { cash: 1, card: 2, account: 4 } as const;
export type PaymentFlag = (typeof PaymentFlag)[keyof typeof PaymentFlag];

const paymentFlags: Record<string, PaymentFlag | undefined> = {
  CCARD: PaymentFlag.card,
  ACCOUNT: PaymentFlag.account,
};

export interface PastJob {
  readonly jobID: number;
  readonly pickupTime: Date;
  readonly pickup: Pick<Place, 'address' | 'postcode'>;
  readonly dropoff: Pick<Place, 'address' | 'postcode'>;
  readonly payment: PaymentFlag;
  /** Completed, cancelled or rejected. */
  readonly state: JobState;
  /** What it brought the driver, or would have, in pence. */
  readonly earnings: number;
}

const dayMs = 86_400_000;
/** Until the longest ride is over. */
const rideMs = 40 * 60_000;

export function startOfDay(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0);
}

/** Midnight so many days before today, whatever the clocks did in between. */
export function daysAgo(days: number): number {
  const date = new Date(startOfDay(Date.now()));
  return date.setDate(date.getDate() - days);
}

/**
 * The jobs that a driver was offered on a day, oldest first. They come from the date alone, so that every page of
 * figures tells the same story and tells it again tomorrow.
 */
export function jobsOfDay(driverUserID: number, day: number, until = Date.now()): PastJob[] {
  const dayNumber = Math.round(day / dayMs);
  const random = sequence(dayNumber * 31 + driverUserID);
  const count = 6 + Math.floor(random() * 7);
  return Array.from({ length: count }, (_, index): PastJob => {
    const pickup = pick(places, random());
    const dropoff = pick(
      places.filter((place) => place.queue !== pickup.queue),
      random(),
    );
    const payment = pick(
      [PaymentFlag.cash, PaymentFlag.cash, PaymentFlag.card, PaymentFlag.account],
      random(),
    );
    const chance = random();
    return {
      // Lower than those of the demo itself; twelve for each of the two drivers and each day.
      jobID: ((dayNumber - 20_400) * 2 + driverUserID) * 12 + index,
      pickupTime: new Date(day + (8 + index * 0.9 + random() * 0.5) * 3_600_000),
      pickup,
      dropoff,
      payment,
      state: chance < 0.1 ? 'rejected' : chance < 0.15 ? 'cancelled' : 'completed',
      earnings: Math.round(priceOf(roadMetres(pickup, dropoff)) * 100),
    };
  }).filter((job) => job.pickupTime.getTime() < until - rideMs);
}

/** What came of a driver's offers on a day: from the first shift of the demo on, of those and no others. */
export function allJobsOfDay(world: World, driverUserID: number, day: number): PastJob[] {
  const ended = world.jobs.jobs.filter(
    (job) =>
      job.driverUserID === driverUserID &&
      ['completed', 'cancelled', 'rejected'].includes(job.state) &&
      startOfDay(job.changedAt) === day,
  );
  const beginning = world.shifts.firstSince(driverUserID, day);
  const earlier = isEstablished(driverUserID) ? jobsOfDay(driverUserID, day, beginning) : [];
  return [...earlier, ...ended.flatMap(pastJobs)];
}

/** Each journey of a shared ride has a passenger of its own, who pays for it. */
function pastJobs(job: Job): PastJob[] {
  const { fields, state, earnings } = job;
  const ordinals = asList(fields['ML']);
  const payments = asList(fields['PM']).map(asText);
  return journeysOf(job).map((jobID, ordinal) => {
    const stops = stopsOf(fields).filter((_, index) => (ordinals[index] ?? 0) === ordinal);
    return {
      jobID,
      pickupTime: new Date(Number(fields['CT']) * 1000),
      pickup: stops[0],
      dropoff: stops[stops.length - 1],
      payment: paymentFlags[payments[ordinal] ?? payments[0]] ?? PaymentFlag.cash,
      state,
      earnings: state === 'rejected' ? earningsOf(fields, { MI: jobID }) : (earnings.get(jobID) ?? 0),
    };
  });
}

export function sum(jobs: readonly PastJob[], payment?: PaymentFlag): number {
  return jobs
    .filter((job) => job.state === 'completed' && (payment === undefined || job.payment === payment))
    .reduce((total, job) => total + job.earnings, 0);
}

function pick<T>(list: readonly T[], part: number): T {
  return list[Math.floor(part * list.length)] as T;
}

/** Numbers from 0 to 1 that look random and are the same for the same seed. */
function sequence(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
