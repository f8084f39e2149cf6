import { isEstablished } from '../data/accounts.ts';
import { Refusal } from '../refusal.ts';
import { earned } from '../dispatch/job-book.ts';
import { asNumber, isFields, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { allJobsOfDay, daysAgo, jobsOfDay, PaymentFlag, startOfDay, sum, type PastJob } from './past-jobs.ts';
import type { Service, Session } from './service.ts';

const invalidPeriod = 8;

/** Earnings, ratings, statistics and history. */
export function figureVerbs(world: World): Service['verbs'] {
  return {
    earnings: ({ body }, session) => {
      if (body['jobID'] !== undefined) {
        return { earnings: earningsOfJob(world, session, body['jobID']) };
      }
      const days = daysOf(world, body['period'], session);
      return {
        curSym: '£',
        earningsThisShift: pounds(
          sum(allJobsOfDay(world, session.driver.driverUserID, startOfDay(Date.now()))),
        ),
        period: body['period'],
        timeSlots: days.map(({ day, jobs }) => ({
          label: new Date(day).toLocaleDateString('en-GB', { weekday: 'short' }),
          earnings: pounds(sum(jobs)),
          cashEarnings: pounds(sum(jobs, PaymentFlag.cash)),
          cardEarnings: pounds(sum(jobs, PaymentFlag.card)),
          accountEarnings: pounds(sum(jobs, PaymentFlag.account)),
          avgEarningsPerDriver: pounds(sum(jobsOfDay(0, day))),
        })),
        showDriverEarnings: true,
        usesStripe: true,
        driverStartDate: isEstablished(session.driver.driverUserID) ? '2024-03-01' : new Date().toISOString(),
      };
    },

    ratings: (_, { driver }) =>
      isEstablished(driver.driverUserID)
        ? { ratingValue: 4.7, numReviews: 128 }
        : { ratingValue: 0, numReviews: 0 },

    jobstats: ({ body }, session) => {
      const jobs = daysOf(world, body['period'], session).flatMap((day) => day.jobs);
      const complete = jobs.filter((job) => job.state === 'completed');
      const rejected = jobs.filter((job) => job.state === 'rejected');
      const acceptCount = jobs.length - rejected.length;
      const count = (payment: PaymentFlag): number =>
        complete.filter((job) => job.payment === payment).length;
      const percent = (part: number, whole: number): number =>
        whole ? Math.round((part / whole) * 100) : 100;
      return {
        curSym: '£',
        completeCount: complete.length,
        cashCount: count(PaymentFlag.cash),
        cardCount: count(PaymentFlag.card),
        accountCount: count(PaymentFlag.account),
        acceptCount,
        rejectCount: rejected.length,
        rejectValue: pounds(rejected.reduce((total, job) => total + job.earnings, 0)),
        cancelCount: acceptCount - complete.length,
        acceptPercent: percent(acceptCount, jobs.length),
        completePercent: percent(complete.length, acceptCount),
      };
    },

    jobhistory: ({ body }, session) => {
      const filter = asNumber(body['filter']);
      const jobs = daysOf(world, body['period'], session)
        .flatMap((day) => day.jobs)
        .filter(({ state }) => state !== 'rejected')
        .filter((job) => filter === undefined || (job.payment & filter) !== 0)
        .reverse();
      const start = jobs.findIndex((job) => job.jobID === body['lastJob']) + 1;
      const page = jobs.slice(start, start + (asNumber(body['limit']) ?? 15));
      return {
        curSym: '£',
        lastJob: page.at(-1)?.jobID ?? body['lastJob'] ?? null,
        history: page.map(historyEntry),
      };
    },
  };
}

const pounds = (pence: number): number => pence / 100;

function historyEntry(job: PastJob): Fields {
  const isComplete = job.state === 'completed';
  return {
    jobID: job.jobID,
    // UTC without saying so.
    pickupTime: job.pickupTime.toISOString().slice(0, 19),
    pickup: { address: job.pickup.address, postcode: job.pickup.postcode },
    dropoff: { address: job.dropoff.address, postcode: job.dropoff.postcode },
    status: isComplete ? 'Complete' : 'Cancelled',
    paymentMethod: job.payment,
    earnings: isComplete ? job.earnings : 0,
    expenses: 0,
    needsVerification: false,
  };
}

function earningsOfJob(world: World, { driver }: Session, number: unknown): number {
  const job = world.jobs.find(number);
  return job?.driverUserID === driver.driverUserID ? earned(job) : 0;
}

/** The days that a period means: `begin` days before today and `duration` days on. */
function daysOf(world: World, period: unknown, { driver }: Session): { day: number; jobs: PastJob[] }[] {
  const begin = isFields(period) ? asNumber(period['begin']) : undefined;
  const duration = isFields(period) ? asNumber(period['duration']) : undefined;
  if (begin === undefined || duration === undefined || duration > 366) {
    throw new Refusal(invalidPeriod);
  }
  return Array.from({ length: Math.max(1, duration) }, (_, index) => {
    const day = daysAgo(begin - index);
    return { day, jobs: allJobsOfDay(world, driver.driverUserID, day) };
  });
}
