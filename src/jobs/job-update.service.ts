import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { filter, map, merge, Observable, Subject, take, takeUntil } from 'rxjs';

import { SteadyClock } from '../app/device/steady-clock';
import { AppRoute, jobPage } from '../app/routing/app-route';
import type { DriverStateChanges } from '../app/state/driver-state';
import { readEach } from '../dispatch/messages/read-each';
import { ForcedSignOffService } from '../signon/forced-sign-off.service';
import { SinBinService } from '../sinbin/sin-bin.service';
import { JobCancelAlertController } from './job-cancel-alert.controller';
import { JobRequestsBase } from './job-requests.base';
import { JobUpdateToastController } from './job-update-toast.controller';
import {
  concernsJob,
  isCancel,
  JobCancellation,
  JobChange,
  journeysLeft,
  subjectOf,
} from './messages/job-change';
import { ActiveJob } from './model/active-job';
import { hasSameJourney } from './model/job-identity';
import { DespatchMethod, JobProgression, JobRecord } from './model/job-record';
import { readJobUpdate } from './model/job-update-reader';
import { mergeJobUpdate } from './model/merge-job-update';
import { withFleetQueues } from './model/stop-queues';
import { RepriceService } from './reprice.service';

/**
 * The one way by which the dispatch server's changes, and the end of a job, reach the active job.
 *
 * Each change is applied in one go as it arrives. Nothing waits between reading the job and writing it, so changes
 * keep their order and none gets lost between two others; whatever takes time comes after that.
 */
@Injectable({ providedIn: 'root' })
export class JobUpdateService extends JobRequestsBase {
  private readonly forcedSignOff = inject(ForcedSignOffService);
  private readonly sinBin = inject(SinBinService);
  private readonly reprice = inject(RepriceService);
  private readonly updateToast = inject(JobUpdateToastController);
  private readonly cancelAlert = inject(JobCancelAlertController);
  private readonly clock = inject(SteadyClock);
  private readonly navigation = inject(NavController);

  private readonly updates = new Subject<ActiveJob>();
  private readonly forced = new Subject<ActiveJob>();
  private readonly others = new Subject<JobChange>();

  /** The job after each update, and null when it goes in any other way than by the driver's completing it. */
  readonly jobDidUpdate: Observable<ActiveJob | null> = merge(
    this.updates,
    this.deviceStore.jobHandover.pipe(
      filter(() => this.deviceStore.activeJob.value?.jobProgression !== JobProgression.DONE),
      map(() => null),
    ),
  );

  /** Each job that the control centre has completed, once its driver can see that. */
  readonly forcedCompletions: Observable<ActiveJob> = this.forced;

  /** Changes of jobs that are not the driver's. They may be on offer. */
  readonly otherChanges: Observable<JobChange> = this.others;

  onReady(): void {
    this.jobChanges.pipe(readEach((change) => this.onJobUpdate(change))).subscribe();
  }

  /** Whether the driver goes back on a queue when the job is done. */
  shouldBookOnAfterJobComplete(): boolean {
    const config = this.appState.driverConfig.value;
    const { wantsBreak, onBreak } = this.appState.driverStatus.value;
    return (
      !!config?.bookOnAfterJob &&
      !this.forcedSignOff.isPendingForceSignOff &&
      !this.sinBin.getCurrUserInSinBin() &&
      (config.jobConfig.isRequestBreakDisabled || !(wantsBreak || onBreak))
    );
  }

  /** The driver has no job any more, and goes back on a queue where the fleet wants that. */
  releaseDriver(changes?: DriverStateChanges): void {
    const wantsBookingOn = this.shouldBookOnAfterJobComplete();
    this.appState.setDriverStatus({ wantsBookingOn, notify: true, ...changes });
    const { driverConfig, isSignedOn } = this.appState;
    if (!driverConfig.value) {
      // The job was called off between the sign-on and the settings of the shift, which say whether the fleet wants that.
      const ends = merge(this.deviceStore.jobHandover, isSignedOn.pipe(filter((isOn) => !isOn)));
      driverConfig.pipe(filter(Boolean), take(1), takeUntil(ends)).subscribe(() => this.releaseDriver());
    }
  }

  private onJobUpdate(change: JobChange): void {
    const job = this.deviceStore.activeJob.value;
    if (!job || !concernsJob(job, change) || (job.id == null && this.isOfOtherJob(change))) {
      this.others.next(change);
      return;
    }
    if (isCancel(change)) {
      this.cancelJob(job, JobCancellation.init(change));
    } else {
      this.updateJob(job, readJobUpdate(change, job));
    }
    this.reprice.onJobUpdateComplete();
  }

  /** A street hire takes the number of the next update: news of the job before or after must not make it that job. */
  private isOfOtherJob(change: JobChange): boolean {
    const subject = subjectOf(change);
    const previous = this.deviceStore.previousJob.value;
    return (
      subject.id === this.appState.isOnFojOffer.value || (!!previous && hasSameJourney(previous, subject))
    );
  }

  /** Lays what the server says anew over the active job. */
  updateJob(local: ActiveJob, update: JobRecord): void {
    this.logger.info('updateJob', local.id, update.id);
    const isNewFromStreetHire = local.id == null;
    const queues = this.appState.driverConfig.value?.queues;
    const job = mergeJobUpdate(
      local,
      {
        ...update,
        ...(update.stops && { stops: withFleetQueues(update.stops, queues) }),
        ...(isNewFromStreetHire && { despatchMethod: DespatchMethod.OTHER }),
      },
      this.clock.stamp(),
    );
    this.fare.prepare(job, isNewFromStreetHire);
    this.deviceStore.renewActiveJob(job);

    if (isNewFromStreetHire) {
      this.appState.setDriverStatus({ isOnFlagDownJob: false, isOnDespatchedJob: true, notify: false });
    }
    if (job.jobProgression === JobProgression.DONE) {
      this.endJob();
    } else {
      if (job.jobProgression !== local.jobProgression) {
        this.onProgressionChange(local, job);
      }
      this.fare.follow(job, isNewFromStreetHire);
    }
    this.updates.next(job);
    this.updateToast.notifyInBackground();
    if (!this.reprice.suppressJobUpdateToastAlert) {
      void this.updateToast.present();
    }
  }

  /** The new run of stops has another one next than the driver was at. */
  private onProgressionChange(local: ActiveJob, job: ActiveJob): void {
    this.appState.setDriverStatus({
      isArrived: job.jobProgression === JobProgression.ARRIVED,
      isPOB: job.jobProgression === JobProgression.POB,
      notify: true,
    });
    if (local.jobProgression === JobProgression.PAY) {
      // No payment page may stay open below: it would show this fare again at the end.
      void this.navigation.navigateRoot(jobPage(job));
    }
  }

  private cancelJob(job: ActiveJob, cancellation: JobCancellation): void {
    this.logger.info('cancelJob', cancellation.jobId);
    const movements = journeysLeft(job, cancellation);
    if (movements) {
      this.deviceStore.updateActiveJob(job, { movements });
    } else {
      this.endJob({ wantsPromotion: cancellation.shouldPromote });
    }
    void this.tellOfCancel(cancellation, movements ? null : job);
  }

  private endJob(changes?: DriverStateChanges): void {
    this.deviceStore.clearActiveJob();
    void this.navigation.navigateBack(AppRoute.Home);
    this.releaseDriver(changes);
  }

  private async tellOfCancel(cancellation: JobCancellation, ended: ActiveJob | null): Promise<void> {
    await this.cancelAlert.present(cancellation);
    if (cancellation.isAForceComplete && ended) {
      this.forced.next(ended);
    }
  }
}
