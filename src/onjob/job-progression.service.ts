import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { BehaviorSubject } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { SteadyClock } from '../app/device/steady-clock';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { OrderedSubject } from '../app/state/ordered-subject';
import { LinkState, WebsocketService } from '../dispatch/socket/websocket.service';
import { JobStageService } from '../jobs/job-stage.service';
import { ActiveJob, JobProgression, JobRecord, StopReport } from '../jobs/model/active-job';
import { StopReportService } from '../jobs/stop-report.service';
import { LoggingService } from '../logging/logging.service';
import { activeGroup, isNobodyThere, lastStopServed } from '../paxregister/model/stop-groups';
import { PaxRegSkipStopModalController } from '../paxregister/pax-reg-skip-stop-modal.controller';
import { ObservableValue } from '../ui/streams';
import { JobWaitingTimeService } from './job-waiting-time.service';
import { MeterPauseService } from './meter-pause.service';
import { isMinimumJobDurationExceeded, nextJobState } from './model/job-steps';
import { PROGRESSION_HOOKS, ProgressionStep, StepOrigin } from './progression-hook';
import { StepFollowUpService } from './step-follow-up.service';
import { StopRadiusService } from './stop-radius.service';

const { ACCEPTED, ARRIVED, POB, PAY } = JobProgression;

/** How long a tap can be the second one of a double tap, in milliseconds. */
const debounceTime = 1000;

/**
 * Moves the job on: arrived, passenger on board, pay. One step at a time, whoever takes it; what a step starts itself
 * belongs to it. Whatever a step has waited for, it ends if anybody else has moved the job meanwhile.
 */
@Injectable({ providedIn: 'root' })
export class JobProgressionService {
  private readonly logger = inject(LoggingService).getLogger('JobProgressionService');
  private readonly clock = inject(SteadyClock);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly websocket = inject(WebsocketService);
  private readonly reports = inject(StopReportService);
  private readonly waitingTime = inject(JobWaitingTimeService);
  private readonly stage = inject(JobStageService);
  private readonly stopRadius = inject(StopRadiusService);
  private readonly hooks = inject(PROGRESSION_HOOKS);
  private readonly followUp = inject(StepFollowUpService);
  private readonly meterPause = inject(MeterPauseService);
  private readonly skipStop = inject(PaxRegSkipStopModalController);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly navigation = inject(NavController);

  /** The end of one step may start the next. */
  private readonly running = new OrderedSubject(false);
  private readonly debouncing = new BehaviorSubject(false);
  private debounceTimer?: ReturnType<typeof setTimeout>;
  /** By the clock that nobody sets. */
  private lastTapTime = -Infinity;
  private registerNextAt: ActiveJob | null = null;
  /** The job as the step that is under way has found it. */
  private stepping: ActiveJob | null = null;
  /** The same of the step during which the meter box has asked for the next. */
  private boxAskedFor: ActiveJob | null = null;

  /** A step is under way. */
  readonly isRunning: ObservableValue<boolean> = this.running;
  /** The driver has tapped only just now, here or on what was in this place before. */
  readonly isDebouncing: ObservableValue<boolean> = this.debouncing;

  /** The driver has arrived, and put off the passenger register that comes next. */
  get isRegisterNext(): boolean {
    return !!this.registerNextAt && this.stage.isCurrent(this.registerNextAt);
  }

  /**
   * Resolves when the step, and what it has started, is done. A driver who may not take it is told why. The meter box
   * asks only once: its step waits for the one that is under way.
   */
  async advanceJobProgress(origin: StepOrigin = 'driver'): Promise<void> {
    if (this.running.value) {
      this.logger.info('advanceJobProgress', 'Another step is under way', origin);
      if (origin === 'meter-box') {
        this.boxAskedFor = this.stepping;
      }
      return;
    }
    this.boxAskedFor = null;
    this.stepping = this.deviceStore.activeJob.value;
    this.running.next(true);
    try {
      if (origin !== 'driver' || (await this.isAllowed())) {
        this.ignoreSecondTap();
        let isFollowed = true;
        while (isFollowed) {
          isFollowed = await this.takeStep(origin);
        }
      }
    } finally {
      this.running.next(false);
    }
    await this.followBox();
  }

  /** Offers to leave out the next stop where the passenger register says that nobody comes. */
  async checkIfAllPaxAreAbsentAtNextArrival(): Promise<void> {
    const job = this.deviceStore.activeJob.value;
    const isOnTheWay = job?.jobProgression === ACCEPTED || job?.jobProgression === POB;
    if (isOnTheWay && isNobodyThere(job) && (await this.skipStop.present(job)) && this.stage.isCurrent(job)) {
      await this.advanceJobProgress('absence');
    }
  }

  /**
   * For a second, the driver's taps take no step. `SecondTapFilter` would let them: it stops only a quick one, and only
   * where that meets something new, but after a step the same button stands there for the next. Nor does it know of a
   * step that the phone's position or the meter box has taken just before the driver's finger came down.
   */
  ignoreSecondTap(): void {
    this.lastTapTime = performance.now();
    this.debouncing.next(true);
    clearTimeout(this.debounceTimer);
    this.debounceTimer = setTimeout(() => this.debouncing.next(false), debounceTime);
  }

  /** Unless the step that it has waited for has brought the journey to the payment, or to its end. */
  private async followBox(): Promise<void> {
    const asked = this.boxAskedFor;
    if (asked && this.isOnSameJourney(asked)) {
      await this.advanceJobProgress('meter-box');
    }
  }

  /** Whether the next stop is of the journey that the job was on, and that is not at its payment yet. */
  private isOnSameJourney(before: ActiveJob): boolean {
    const job = this.deviceStore.activeJob.value;
    return (
      !!job &&
      job.jobProgression < PAY &&
      this.deviceStore.isActiveJob(before) &&
      // A street hire may have got its number, and its only journey with it.
      (!job.isSharedJob || job.movementJobId === before.movementJobId)
    );
  }

  private async isAllowed(): Promise<boolean> {
    if (performance.now() - this.lastTapTime < debounceTime) {
      return false;
    }
    const job = this.deviceStore.activeJob.value;
    if (!job) {
      return true;
    }
    const config = this.appState.driverConfig.value?.jobConfig;
    const until = this.stage.whenLeft(job);
    if (this.stopRadius.isProgressDisabled) {
      const place = nextJobState(job) === ARRIVED ? 'Pickup' : 'Dropoff';
      await this.alerts.show({ message: `jobNavigation.minimum${place}DistanceReason`, until });
      return false;
    }
    if (!isMinimumJobDurationExceeded(job, config, (time) => this.clock.since(time))) {
      await this.alerts.show({ message: 'jobNavigation.minimumJobDurationReason', until });
      return false;
    }
    return true;
  }

  /** Gives whether the next step follows at once. */
  private async takeStep(origin: StepOrigin): Promise<boolean> {
    const job = this.deviceStore.activeJob.value;
    this.stepping = job;
    const state = job ? nextJobState(job) : undefined;
    if (!job || state === undefined) {
      await this.navigation.navigateRoot(AppRoute.Home);
      return false;
    }
    const step = await this.passHooks({ origin, job, state });
    const moved = step && this.moveJob(step);
    if (!moved) {
      return false;
    }
    this.registerNextAt = step.isRegisterNext ? moved : null;
    await this.followUp.run(moved);
    if (step.state === POB) {
      void this.checkIfAllPaxAreAbsentAtNextArrival();
    }
    return !!step.isRegisterNext || (origin === 'meter-box' && step.state < PAY && this.isOnSameJourney(job));
  }

  /** Gives the step as it is after the last hook, or null when it is not to be taken. */
  private async passHooks(start: ProgressionStep): Promise<ProgressionStep | null> {
    let step = start;
    for (const hook of this.hooks) {
      const outcome = await hook.pass(step);
      this.ignoreSecondTap();
      const job = this.deviceStore.activeJob.value;
      // Another stop may have come in before the next one, which is then not the last.
      if (!job || !this.stage.isCurrent(start.job) || nextJobState(job) !== nextJobState(start.job)) {
        return null;
      }
      if (outcome === 'stay') {
        return null;
      }
      const { stop, ...details } = outcome;
      // In place, as a dialog may be working on the very stop. The next write of the job stores it.
      Object.assign(job.currentStop ?? {}, stop);
      step = { ...step, ...details, job };
    }
    return step;
  }

  /** Stores the new state and tells the server. Gives the job, or null where the server must know first and can't. */
  private moveJob(step: ProgressionStep): ActiveJob | null {
    const { job, state, origin, signData, name } = step;
    const isLinkUp = this.websocket.readyState.value === LinkState.OPEN;
    const mustBeKnown =
      state === POB && origin !== 'meter-box' && !!this.appState.driverConfig.value?.preventPOBWithoutComms;
    if (mustBeKnown && !isLinkUp) {
      void this.errors.showAlert(ErrorCode.DISCARDED_POB);
      return null;
    }
    this.logger.info('moveJob', job.id, JobProgression[state]);
    const changes = this.changesFor(step);
    if (state === PAY) {
      this.deviceStore.updateActiveJob(job, changes);
    } else {
      const { progress } = job.withChanges(changes);
      const report: StopReport =
        state === POB ? { kind: 'on-board', progress, signData, name } : { kind: 'arrived', progress };
      this.reports.report(job, report, changes);
      if (!isLinkUp) {
        void this.errors.showToast(ErrorCode.JOB_UPDATE);
      }
    }
    return this.deviceStore.activeJob.value;
  }

  private changesFor({ job, state }: ProgressionStep): JobRecord {
    const stops = job.stops ?? [];
    // Passengers at one address are served together.
    const lastStopIndex = activeGroup(job) ? lastStopServed(job) : job.currentDestinationIndex;
    if (nextJobState(job) === ARRIVED) {
      const arrivedTime = this.waitingTime.arrive();
      // In place, for the same reason as above.
      for (const stop of stops.slice(job.currentDestinationIndex, lastStopIndex + 1)) {
        stop.arrivedTime = arrivedTime;
      }
    }
    if (state !== POB) {
      return { jobProgression: state, currentDestinationIndex: lastStopIndex };
    }
    const waitingTime = this.waitingTime.calculateWaitingTime(job);
    return {
      jobProgression: state,
      currentDestinationIndex: Math.min(lastStopIndex + 1, stops.length - 1),
      // Whoever gets in has come, whatever the control centre has said.
      ...(job.movements && { movements: job.movementsWith({ isCancelled: false }) }),
      // While the meter runs, that charges for the waiting.
      ...(waitingTime !== undefined && !this.meterPause.isMeterRunning && { waitingTime }),
    };
  }
}
