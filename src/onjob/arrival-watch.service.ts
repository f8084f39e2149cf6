import { inject, Injectable } from '@angular/core';
import { combineLatest, ignoreElements, Observable, tap } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobStageService } from '../jobs/job-stage.service';
import { ActiveJob, JobProgression } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { JobProgressionService } from './job-progression.service';
import { nextJobState } from './model/job-steps';
import { StopRadiusService } from './stop-radius.service';

/** Notices when the driver leaves a stop without a tap: to remind of the arrival, or with the passenger on board. */
@Injectable({ providedIn: 'root' })
export class ArrivalWatchService {
  private readonly logger = inject(LoggingService).getLogger('ArrivalWatchService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly stage = inject(JobStageService);
  private readonly stopRadius = inject(StopRadiusService);
  private readonly progression = inject(JobProgressionService);
  private readonly alerts = inject(AlertPresenterService);

  /** The job of the last reminder; one is enough. */
  private remindedOf: ActiveJob | null = null;
  /** Where the job last went on by itself. If it still stands there, the driver has to decide. */
  private boardedAt: ActiveJob | null = null;

  /** Runs as long as it is subscribed to, and gives nothing. What comes up during a step waits for its end. */
  readonly watchArrival: Observable<never> = combineLatest([
    this.deviceStore.activeJob,
    this.progression.isRunning,
  ]).pipe(
    tap(([, isRunning]) => {
      if (!isRunning && this.stopRadius.hasLeft) {
        this.onLeft();
      }
    }),
    ignoreElements(),
  );

  private onLeft(): void {
    const job = this.deviceStore.activeJob.value;
    const next = job && nextJobState(job);
    if (
      job &&
      next === JobProgression.ARRIVED &&
      !(this.remindedOf && this.deviceStore.isActiveJob(this.remindedOf))
    ) {
      this.remindedOf = job;
      void this.alerts.show({ message: 'jobNavigation.arrivalReminder', until: this.stage.whenLeft(job) });
    } else if (
      next === JobProgression.POB &&
      this.appState.driverConfig.value?.jobConfig.minimumRadii.pob !== undefined &&
      !(this.boardedAt && this.stage.isCurrent(this.boardedAt))
    ) {
      this.logger.info('onLeft', 'Auto POB triggered');
      this.boardedAt = job;
      void this.progression.advanceJobProgress('position');
    }
  }
}
