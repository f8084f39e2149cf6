import { inject, Injectable } from '@angular/core';
import { combineLatest, distinctUntilChanged, map, Observable } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobStageService } from '../jobs/job-stage.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { distanceToStop, isNearLocation, mustBeNear } from './model/job-steps';

/** Follows whether the driver has come to where the next step of the job is to be taken. */
@Injectable({ providedIn: 'root' })
export class StopRadiusService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly stage = inject(JobStageService);

  /** The job as it stood when the driver was nearest to the stop. Each step begins anew. */
  private nearest: ActiveJob | null = null;

  /** The driver has to come nearer before the next step. */
  readonly isTooFar: Observable<boolean>;
  /** The driver is where the next step is to be taken. */
  readonly isNear: Observable<boolean>;

  constructor() {
    const changes = combineLatest([this.deviceStore.activeJob, this.appState.driverConfig]);
    // Before anybody else hears of the change.
    this.deviceStore.activeJob.subscribe((job) => {
      const last = this.nearest && this.isSameStep(this.nearest) ? distanceToStop(this.nearest) : undefined;
      if (job && (last === undefined || distanceToStop(job) < last)) {
        this.nearest = job;
      }
    });
    const judged = (judge: () => boolean) => changes.pipe(map(judge), distinctUntilChanged());
    this.isTooFar = judged(() => this.isProgressDisabled);
    this.isNear = judged(() => this.isNearLocation);
  }

  /**
   * Who was there once may take the step from further away: there may be no place to stop at the door. The fleet may have
   * set another radius since, by which the driver was never there.
   */
  get hasBeenInsideRadius(): boolean {
    const { nearest } = this;
    return (
      !!nearest && this.isSameStep(nearest) && this.judge((_, config) => isNearLocation(nearest, config))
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

  private isSameStep(record: ActiveJob): boolean {
    const stop = this.deviceStore.activeJob.value?.currentStop;
    return (
      this.stage.isCurrent(record) &&
      // The passenger may want to go elsewhere by now.
      record.currentStop?.latitude === stop?.latitude &&
      record.currentStop?.longitude === stop?.longitude
    );
  }

  /** False while there is no job, or no fleet to set the rules. */
  private judge(rule: typeof isNearLocation): boolean {
    const job = this.deviceStore.activeJob.value;
    const config = this.appState.driverConfig.value?.jobConfig;
    return !!job && !!config && rule(job, config);
  }
}
