import { Injectable } from '@angular/core';

import type { ActiveJob } from '../jobs/model/active-job';

/** Whether to leave out the next stop because nobody comes there. Whoever keeps the passenger register provides it. */
@Injectable({ providedIn: 'root', useValue: { isSkipped: () => Promise.resolve(false) } })
export abstract class SkipStopQuestion {
  /** Asks only where the register says so, and reports the register when the driver says yes. */
  abstract isSkipped(job: ActiveJob): Promise<boolean>;
}
