import { inject, Injectable } from '@angular/core';

import { SteadyClock } from '../app/device/steady-clock';
import type { ActiveJob } from '../jobs/model/active-job';
import { JobProgression } from '../jobs/model/job-record';
import { LoggingService } from '../logging/logging.service';

/** Works out what the driver's waiting at the pickups adds to the job. */
@Injectable({ providedIn: 'root' })
export class JobWaitingTimeService {
  private readonly clock = inject(SteadyClock);
  private readonly logger = inject(LoggingService).getLogger('JobWaitingTimeService');

  /** Gives the time of an arrival now. */
  arrive(): Date {
    return this.clock.stamp();
  }

  /** The job's minutes so far with those at the current stop; undefined when they can't be told. */
  calculateWaitingTime(job: ActiveJob): number | undefined {
    const arrivedTime = job.currentStop?.arrivedTime;
    if (job.nextJobState !== JobProgression.POB || !arrivedTime) {
      this.logger.error('calculateWaitingTime', 'The driver waits nowhere', job.jobProgression, arrivedTime);
      return undefined;
    }
    // Nobody pays for a driver who comes too early.
    const earliness = Math.max(0, (job.time?.getTime() ?? 0) - arrivedTime.getTime());
    const seconds = Math.round((this.clock.since(arrivedTime.getTime()) - earliness) / 1000);
    return job.waitingTime + Math.max(0, seconds) / 60;
  }
}
