import { inject, Injectable } from '@angular/core';
import {
  asapScheduler,
  auditTime,
  BehaviorSubject,
  combineLatest,
  distinctUntilChanged,
  filter,
  map,
  startWith,
} from 'rxjs';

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

  readonly wantsFollowOnJob: ObservableValue<boolean> = this.wish;

  constructor() {
    const jobConfig = this.appState.driverConfig.pipe(
      map((config) => config?.jobConfig),
      distinctUntilChanged(),
    );
    // Each job, and each new set of rules, begins with what the fleet has set.
    combineLatest([jobConfig, this.deviceStore.jobHandover.pipe(startWith(null))]).subscribe(([config]) => {
      if (config) {
        this.wish.next(config.followOnJobIsDefault && !config.isFollowOnJobDisabled);
      }
    });
    combineLatest([this.wish, this.deviceStore.activeJob])
      .pipe(
        // Whatever has changed the job tells the server of it first.
        auditTime(0, asapScheduler),
        filter(([, job]) => !job || !this.isWaitingForNumber(job)),
        map(([wants, job]) => wants && !!job && isOnLastLeg(job)),
        distinctUntilChanged(),
      )
      .subscribe((isFollowOnJobRequired) =>
        this.appState.setDriverStatus({ isFollowOnJobRequired, notifyOnChange: true }),
      );
  }

  setWantsFollowOnJob(wants: boolean): void {
    this.wish.next(wants);
  }

  /** The server knows nothing yet of the job that another one would follow. */
  private isWaitingForNumber(job: ActiveJob): boolean {
    return (
      job.isFlagDownJob && job.id == null && !!this.appState.driverConfig.value?.shouldConvertStreetHireToJob
    );
  }
}
