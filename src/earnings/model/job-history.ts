import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';

import { PaymentTypeFlag } from '../../backoffice/model/driver-portal';

dayjs.extend(utc);

export type PaymentMethodName = keyof typeof PaymentTypeFlag;

export interface JobHistoryStop {
  readonly address?: string;
  readonly postcode?: string;
}

/** One past job. */
export interface JobHistoryEntry {
  readonly jobID: number;
  /** In UTC, which the text does not say. */
  readonly pickupTime: string;
  readonly pickup?: JobHistoryStop;
  readonly dropoff?: JobHistoryStop;
  readonly status: string;
  readonly paymentMethod: PaymentTypeFlag;
  /** In the currency's main unit; the portal sends pence or cents. */
  readonly earnings?: number | null;
  /** The fleet has yet to check the job. */
  readonly needsVerification?: boolean;
}

export interface JobHistoryDayGroup {
  /** The day in UTC, as YYYY-MM-DD. */
  readonly id: string;
  readonly group: readonly JobHistoryEntry[];
}

/** The portal's own record with its earnings in the currency's main unit. */
export function toMainUnit(job: JobHistoryEntry): JobHistoryEntry {
  return { ...job, earnings: typeof job.earnings === 'number' ? job.earnings / 100 : null };
}

/** Puts each job under its day, once. */
export function groupByDay(jobs: readonly JobHistoryEntry[]): JobHistoryDayGroup[] {
  const days = new Map<string, JobHistoryEntry[]>();
  const listed = new Set<number>();
  for (const job of jobs) {
    if (!listed.has(job.jobID)) {
      listed.add(job.jobID);
      const id = dayjs.utc(job.pickupTime).format('YYYY-MM-DD');
      days.set(id, [...(days.get(id) ?? []), job]);
    }
  }
  return Array.from(days, ([id, group]) => ({ id, group }));
}

/** The moment of the pickup on the driver's clock. */
export function pickupMoment({ pickupTime }: JobHistoryEntry): dayjs.Dayjs {
  return dayjs.utc(pickupTime).local();
}
