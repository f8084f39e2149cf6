import { inject, Injectable } from '@angular/core';
import { combineLatest, distinctUntilChanged, map, Observable } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { JobStageService } from './job-stage.service';
import { isNearLocation, mustBeNear } from './model/job-steps';

/** Follows whether the driver has come to where the next step of the job is to be taken. */
@Injectable({ providedIn: 'root' })
export class StopRadiusService {
  private readonly logger = inject(LoggingService).getLogger('StopRadiusService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly stage = inject(JobStageService);

  /** The job as it stood when the driver was last seen near. Each step begins anew. */
  private insideAt: ActiveJob | null = null;

  /** The driver has to come nearer before the next step. */
  readonly isTooFar: Observable<boolean>;
  /** The driver is where the next step is to be taken. */
  readonly isNear: Observable<boolean>;

  constructor() {
    const changes = combineLatest([this.deviceStore.activeJob, this.appState.driverConfig]);
    // Before anybody else hears of the change.
    changes.subscribe(() => {
      if (!this.hasBeenInsideRadius && this.isNearLocation) {
        this.insideAt = this.deviceStore.activeJob.value;
        this.logger.info('constructor', 'has been inside radius');
      }
    });
    const judged = (judge: () => boolean) => changes.pipe(map(judge), distinctUntilChanged());
    this.isTooFar = judged(() => this.isProgressDisabled);
    this.isNear = judged(() => this.isNearLocation);
  }

  /** Who was there once may take the step from further away: there may be no place to stop at the door. */
  get hasBeenInsideRadius(): boolean {
    const seenAt = this.insideAt?.currentStop;
    const stop = this.deviceStore.activeJob.value?.currentStop;
    return (
      !!this.insideAt &&
      this.stage.isCurrent(this.insideAt) &&
      // The passenger may want to go elsewhere by now.
      seenAt?.latitude === stop?.latitude &&
      seenAt?.longitude === stop?.longitude
    );
  }

  get isNearLocation(): boolean {
    return this.judge(isNearLocation);
  }

  /** The driver was there, and has gone without taking the step. */
  get hasLeft(): boolean {
    return this.hasBeenInsideRadius && this.judge((job, config) => !isNearLocation(job, config));
  }

  get isProgressDisabled(): boolean {
    return this.judge(mustBeNear) && !this.hasBeenInsideRadius && !this.isNearLocation;
  }

  /** False while there is no job, or no fleet to set the rules. */
  private judge(rule: typeof isNearLocation): boolean {
    const job = this.deviceStore.activeJob.value;
    const config = this.appState.driverConfig.value?.jobConfig;
    return !!job && !!config && rule(job, config);
  }
}
