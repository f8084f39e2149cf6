import { isOn, toNumber, toText } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';
import { ActiveJob } from '../model/active-job';
import { JobMovement, JobRecord } from '../model/job-record';
import { readJobUpdate } from '../model/job-update-reader';

/** What the server says anew about a job. Whatever it leaves out stays as it was. */
export interface JobUpdate extends JobRecord {
  readonly isCancel: false;
}

export interface JobCancellation {
  readonly isCancel: true;
  readonly jobId: number;
  /** The control centre's words for the driver. */
  readonly reason: string;
  /** The control centre has completed the job, not called it off. */
  readonly isAForceComplete: boolean;
  /** The driver gets the place on the queue back. */
  readonly shouldPromote: boolean;
}

export const JobUpdate = {
  /** It is laid over the job that the driver has. */
  init(message: WsMessage<'JobUpdate'>, job: ActiveJob | null): JobUpdate {
    return { ...readJobUpdate(message, job), isCancel: false };
  },
};

export const JobCancellation = {
  init({ jobNo, reason, cancelIsScrub, restorePos }: WsMessage<'JobCancel'>): JobCancellation {
    return {
      isCancel: true,
      jobId: toNumber(jobNo),
      reason: toText(reason) ?? '',
      isAForceComplete: isOn(cancelIsScrub),
      shouldPromote: isOn(restorePos),
    };
  },
};

/** Whether a change is about the job that the driver works on, and not older than what is known of it. */
export function concernsJob(job: ActiveJob, change: JobUpdate | JobCancellation): boolean {
  const changedId = change.isCancel ? change.jobId : change.id;
  if (!changedId) {
    return false;
  }
  if (job.id == null) {
    // A street hire: the server gives it a number by the first update that it sends. No cancel can mean it before.
    return !change.isCancel;
  }
  if (changedId === job.id) {
    return change.isCancel || (change.generationId ?? Infinity) > job.generationId;
  }
  // The job joins others, or one of the movements that it is made of goes on by itself.
  const [own, others] = [change.isCancel ? null : change.movements, job.isSharedJob ? job.movements : null];
  return isMovementOf(own, job.id) || isMovementOf(others, changedId);
}

function isMovementOf(movements: readonly JobMovement[] | null | undefined, id: number): boolean {
  return !!movements?.some(({ movementJobId }) => movementJobId === id);
}
