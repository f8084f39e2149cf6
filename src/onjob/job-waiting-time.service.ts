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

  /** When the driver last arrived, by the phone's clock, which may be set while the driver waits, and by the steady one. */
  private arrival?: { readonly time: Date; readonly reading: number };

  /** Gives the time of an arrival now. */
  arrive(): Date {
    this.arrival = { time: new Date(), reading: this.clock.now() };
    return this.arrival.time;
  }

  /** The job's minutes so far with those at the current stop; undefined when they can't be told. */
  calculateWaitingTime(job: ActiveJob): number | undefined {
    const arrivedTime = job.currentStop?.arrivedTime;
    if (job.nextJobState !== JobProgression.POB || !arrivedTime) {
      this.logger.error('calculateWaitingTime', 'The driver waits nowhere', job.jobProgression, arrivedTime);
      return undefined;
    }
    const isKnown = this.arrival?.time.getTime() === arrivedTime.getTime();
    const presence = isKnown
      ? this.clock.now() - (this.arrival?.reading ?? 0)
      : Date.now() - arrivedTime.getTime();
    // Nobody pays for a driver who comes too early.
    const earliness = Math.max(0, (job.time?.getTime() ?? 0) - arrivedTime.getTime());
    const seconds = Math.round((presence - earliness) / 1000);
    return job.waitingTime + Math.max(0, seconds) / 60;
  }
}
