import { Injectable } from '@angular/core';

import { ActiveJob } from './model/active-job';
import { FareMeterTariff } from './model/job-record';

const noMeter: JobMeter = {
  start: () => undefined,
  restart: () => undefined,
  showTariffPicker: () => undefined,
  showFare: () => undefined,
  end: () => undefined,
};

/** What changes of a job mean for its fare. Whoever keeps the fare meter provides it. */
@Injectable({ providedIn: 'root', useValue: noMeter })
export abstract class JobMeter {
  abstract start(job: ActiveJob): void;
  /** Goes on with the job's charges and tariff as they are now. */
  abstract restart(job: ActiveJob): void;
  /** Lets the driver choose, and then calls `onChosen`. */
  abstract showTariffPicker(tariffs: readonly FareMeterTariff[], onChosen: () => void): void;
  /** Shows the fare of a job that runs without the meter. */
  abstract showFare(job: ActiveJob): void;
  /** Puts the meter out, and the fare with it. */
  abstract end(): void;
}
