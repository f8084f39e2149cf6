import { BehaviorSubject } from 'rxjs';

import type { DriverConfig } from '../../dispatch/model/driver-config';
import { isCancel, JobCancellation, JobChange, journeysLeft } from '../messages/job-change';
import { ActiveJob } from '../model/active-job';
import { canSelectTariff } from '../model/fare-meter-tariff';
import type { JobRecord } from '../model/job-record';
import { readJobUpdate } from '../model/job-update-reader';
import { mergeJobUpdate } from '../model/merge-job-update';
import { withFleetQueues } from '../model/stop-queues';

/** A job on offer, as the server describes it by now: what the driver sees of it is what the driver accepts. */
export class JobOnOffer extends BehaviorSubject<ActiveJob> {
  constructor(
    /** What the server has sent last to offer it. */
    public record: JobRecord,
    private readonly config: DriverConfig,
  ) {
    super(toJob(record, config));
  }

  /** The server sends an open offer again when the link has been down. There is no more time for it then. */
  offerAgain(record: JobRecord): void {
    const isNews = isNewOffer(record, this.value, this.record);
    this.record = record;
    // The answer goes back to where the offer came from last.
    this.value.origin = record.origin;
    if (isNews) {
      this.renew(record);
    }
  }

  /** Gives the cancellation that leaves nothing of the job. */
  change(change: JobChange): JobCancellation | null {
    const job = this.value;
    if (!isCancel(change)) {
      this.renew(mergeJobUpdate(job, readJobUpdate(change, job)).serialize());
      return null;
    }
    const cancellation = JobCancellation.init(change);
    const movements = journeysLeft(job, cancellation);
    if (!movements) {
      return cancellation;
    }
    this.renew({ ...job.serialize(), movements });
    return null;
  }

  private renew(record: JobRecord): void {
    this.next(toJob({ ...record, revision: this.value.revision + 1 }, this.config));
  }
}

/** Whether an offer says anything new of a job that is known. `last` is how that was offered before. */
export function isNewOffer(offer: JobRecord, { generationId }: ActiveJob, last?: JobRecord): boolean {
  const generation = offer.generationId ?? 0;
  if (generation !== generationId || last?.id !== offer.id) {
    return generation > generationId;
  }
  // If the last offer had another generation, an update has told it since.
  return generation === (last?.generationId ?? 0) && textOf(offer) !== textOf(last);
}

/** Without what is about the message, and not about the job. */
function textOf(offer?: JobRecord): string {
  return JSON.stringify({ ...offer, origin: '', isPushEnabled: false });
}

function toJob(offer: JobRecord, config: DriverConfig): ActiveJob {
  // The meter is set up in the job's own charges, and the next offer is compared with what was sent.
  const record = structuredClone(offer);
  const stops = record.stops && withFleetQueues(record.stops, config.queues);
  const job = ActiveJob.init({ ...record, stops });
  job.setFMSettings(config, !!job.canFareMeterTariffChangeMidJob && canSelectTariff(config));
  return job;
}
