import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';

import { PaymentTypeFlag } from '../../backoffice/model/driver-portal';

dayjs.extend(utc);

export type PaymentMethodName = keyof typeof PaymentTypeFlag;

export interface JobHistoryStop {
  readonly address?: string;
  readonly postcode?: string;
}

/** One past job. The portal sends its amounts in pence or cents. */
export interface JobHistoryEntry {
  readonly jobID: number;
  /** In UTC, which the text does not say. */
  readonly pickupTime: string;
  readonly pickup?: JobHistoryStop;
  readonly dropoff?: JobHistoryStop;
  readonly status: string;
  readonly paymentMethod: PaymentTypeFlag;
  readonly earnings?: number | null;
  /** The fleet has yet to check the job. */
  readonly needsVerification?: boolean;
}

export interface JobHistoryDayGroup {
  /** The day in UTC, as YYYY-MM-DD. */
  readonly id: string;
  readonly group: readonly JobHistoryEntry[];
}

/** Puts each job under its day, once, and its earnings in the currency's main unit. */
export function groupByDay(jobs: readonly JobHistoryEntry[]): JobHistoryDayGroup[] {
  const days = new Map<string, JobHistoryEntry[]>();
  const listed = new Set<number>();
  for (const job of jobs) {
    if (!listed.has(job.jobID)) {
      listed.add(job.jobID);
      const id = dayjs.utc(job.pickupTime).format('YYYY-MM-DD');
      const earnings = typeof job.earnings === 'number' ? job.earnings / 100 : null;
      days.set(id, [...(days.get(id) ?? []), { ...job, earnings }]);
    }
  }
  return Array.from(days, ([id, group]) => ({ id, group }));
}

/** The moment of the pickup on the driver's clock. */
export function pickupMoment({ pickupTime }: JobHistoryEntry): dayjs.Dayjs {
  return dayjs.utc(pickupTime).local();
}
