import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, combineLatest, distinctUntilChanged, first, map, Subscription } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { isOnLastLeg } from '../onjob/model/job-steps';
import { ObservableValue } from '../ui/streams';
import type { ActiveJob } from './model/active-job';

/** Whether the driver wants the next job before this one ends. The server is told while the last leg is driven. */
@Injectable({ providedIn: 'root' })
export class FollowOnWishService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);

  private readonly wish = new BehaviorSubject(false);
  private report?: Subscription;

  readonly wantsFollowOnJob: ObservableValue<boolean> = this.wish;

  constructor() {
    const jobConfig = this.appState.driverConfig.pipe(
      map((config) => config?.jobConfig),
      distinctUntilChanged(),
    );
    const job = this.deviceStore.activeJob.pipe(
      distinctUntilChanged((last, next) => !!last && !!next && this.deviceStore.isActiveJob(last)),
    );
    // Each job, and each new set of rules, begins with what the fleet has set.
    combineLatest([jobConfig, job]).subscribe(([config, current]) => {
      if (config && current) {
        this.setWantsFollowOnJob(config.followOnJobIsDefault && !config.isFollowOnJobDisabled);
      }
    });
  }

  setWantsFollowOnJob(wants: boolean): void {
    this.wish.next(wants);
    this.report?.unsubscribe();
    this.report = this.deviceStore.activeJob
      .pipe(first((job) => !job || !this.isWaitingForNumber(job)))
      .subscribe((job) => {
        if (job && isOnLastLeg(job)) {
          this.appState.setDriverStatus({ isFollowOnJobRequired: wants, notifyOnChange: true });
        }
      });
  }

  /** The server knows nothing yet of the job that another one would follow. */
  private isWaitingForNumber(job: ActiveJob): boolean {
    return (
      job.isFlagDownJob && job.id == null && !!this.appState.driverConfig.value?.shouldConvertStreetHireToJob
    );
  }
}
