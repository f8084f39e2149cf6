import { isOn, toList, toNumber, toText } from '../../dispatch/messages/settings';
import { WsMessage, WsMsg } from '../../dispatch/messages/ws-msg';
import { ActiveJob } from '../model/active-job';
import { hasSameJourney, JobIdentity } from '../model/job-identity';
import { toId } from '../model/job-message-parser';
import type { JobMovement } from '../model/job-record';

/** What the server says anew about a job, or that it is over. */
export type JobChange = WsMessage<'JobUpdate'> | WsMessage<'JobCancel'>;

export interface JobCancellation {
  readonly jobId: number;
  /** The control centre's words for the driver. */
  readonly reason: string;
  /** The control centre has completed the job, not called it off. */
  readonly isAForceComplete: boolean;
  /** The driver gets the place on the queue back. */
  readonly shouldPromote: boolean;
}

export const JobCancellation = {
  init({ jobNo, reason, cancelIsScrub, restorePos }: WsMessage<'JobCancel'>): JobCancellation {
    return {
      jobId: toNumber(jobNo),
      reason: toText(reason) ?? '',
      isAForceComplete: isOn(cancelIsScrub),
      shouldPromote: isOn(restorePos),
    };
  },
};

export function isCancel(change: JobChange): change is WsMessage<'JobCancel'> {
  return change.id === WsMsg.JobCancel.ID;
}

/** What a change, as it was sent, is about. */
export function subjectOf(change: JobChange): JobIdentity {
  const journeys = isCancel(change) ? [] : toList(change.movementJob);
  return { id: toId(change.jobNo), movements: journeys.map((number) => ({ movementJobId: toId(number) })) };
}

/** Whether a change, as it was sent, is about the job that the driver works on, and not older than what is known of it. */
export function concernsJob(job: ActiveJob, change: JobChange): boolean {
  const subject = subjectOf(change);
  if (!subject.id) {
    return false;
  }
  if (job.id == null) {
    // A street hire: the server gives it a number by the first update that it sends. No cancel can mean it before.
    return !isCancel(change);
  }
  const isNews =
    isCancel(change) || subject.id !== job.id || (toId(change.jobGeneration) ?? Infinity) > job.generationId;
  return isNews && hasSameJourney(job, subject);
}

/**
 * The job's journeys after a cancel, which may be of a single one. Null when it ends the job: no other journey has a stop
 * to come.
 */
export function journeysLeft(job: ActiveJob, { jobId }: JobCancellation): JobMovement[] | null {
  const movements = (job.movements ?? []).map((movement) =>
    movement.movementJobId === jobId ? { ...movement, isCancelled: true } : movement,
  );
  const isOver = jobId === job.id || job.withChanges({ movements }).isOverFrom(job.currentDestinationIndex);
  return isOver ? null : movements;
}
