import { Injectable } from '@angular/core';

import type { ActiveJob } from '../jobs/model/active-job';

const noMeter: MeterPauseService = { isRunning: false, pause: () => undefined, resume: () => undefined };

/** Stops the fare meter for the payment, and lets it go on when the journey does. */
@Injectable({ providedIn: 'root', useValue: noMeter })
export abstract class MeterPauseService {
  abstract readonly isRunning: boolean;
  /** Writes the fare so far into the job's charges. */
  abstract pause(job: ActiveJob): void;
  abstract resume(): void;
}
