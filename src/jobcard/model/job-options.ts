import type { ActiveJob } from '../../jobs/model/active-job';
import { ChargeBasis } from '../../jobs/model/charge';
import { JobDisplayHelpers } from '../../jobs/model/job-display-helpers';
import { JobPassenger, JobProgression } from '../../jobs/model/job-record';

/** Who gets in or out at the current stop. A plain job may name its one passenger once for all stops. */
export function currentPassenger({
  passengers,
  currentDestinationIndex,
}: ActiveJob): JobPassenger | undefined {
  return passengers?.length === 1 ? passengers[0] : passengers?.[currentDestinationIndex];
}

/** A fleet may keep the destination to itself until the passenger is on board. */
export function shouldShowDestination(job: ActiveJob, isShownBeforePOB: boolean): boolean {
  return isShownBeforePOB || job.currentDestinationIndex > 0 || job.jobProgression === JobProgression.POB;
}

export function hasVoucher({ charges }: Partial<Pick<ActiveJob, 'charges'>>): boolean {
  return !!charges?.some(({ chargeBasis }) => chargeBasis === ChargeBasis.VOUCHER);
}

/**
 * Whether the passenger has just got on board without anybody having said where to: the driver then asks. A street hire
 * gets there when the server numbers it.
 */
export function shouldPromptForDestinationFromUpdate(last: ActiveJob | undefined, next: ActiveJob): boolean {
  const { POB } = JobProgression;
  const destination = next.stops?.at(-1);
  const isJustOnBoard = !last || (last.id == null ? last.jobProgression === POB : last.jobProgression < POB);
  return (
    next.id != null &&
    next.jobProgression === POB &&
    !next.isSharedJob &&
    isJustOnBoard &&
    !!destination &&
    !destination.queue &&
    JobDisplayHelpers.hasAnAsDirectedStop([destination])
  );
}
