import type { ActiveJob } from '../../jobs/model/active-job';
import type { JobRecord } from '../../jobs/model/job-record';

/** What the position changes about once a second. */
const measured: readonly (keyof JobRecord)[] = ['lastPosition', 'distance', 'deadDistance', 'waitingTime'];

/** Whether two records of a job read the same to the driver: only the road between them differs. */
export function isSameButForPosition(last: ActiveJob, next: ActiveJob): boolean {
  const before = last.serialize();
  return Object.entries(next.serialize()).every(
    ([field, value]) =>
      measured.includes(field as keyof JobRecord) || before[field as keyof JobRecord] === value,
  );
}
