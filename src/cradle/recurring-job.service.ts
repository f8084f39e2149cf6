import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  combineLatest,
  distinctUntilChanged,
  EMPTY,
  exhaustMap,
  filter,
  map,
  Observable,
  of,
  switchMap,
  takeUntil,
  tap,
  timer,
} from 'rxjs';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { NoticePresenterService } from '../app/alerts/notice-presenter.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { BatteryStatusService } from '../app/device/battery-status.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import type { DriverConfig } from '../dispatch/model/driver-config';
import { FlagDownService } from '../jobs/flag-down.service';
import { LoggingService } from '../logging/logging.service';
import type { QueueListItem } from '../queues/model/queue-list-item';
import { OutOfCradleAlertController } from './out-of-cradle-alert.controller';

/** Between two checks, and between two notices of a street hire, in milliseconds. */
const checkPeriod = 5000;
const noticePeriod = 30_000;
/** In metres per second: 7 mph. Nobody walks that fast. */
const drivingSpeed = 3.13;

/** What each check in a row does about a phone that stays out of its cradle. */
enum OutOfCradleState {
  ALL_IS_WELL = 0,
  WARNING = 1,
  FORCE_BOOK_OFF = 3,
}

/**
 * A phone that is not on charge is out of its cradle: its driver may have left the vehicle, where an offer would be
 * lost, or drive a passenger whom the fleet doesn't know of. Looks into it while the driver waits on a queue, and
 * sleeps at all other times.
 */
@Injectable({ providedIn: 'root' })
export class RecurringJobService {
  private readonly logger = inject(LoggingService).getLogger('RecurringJobService');
  private readonly appState = inject(AppStateService);
  private readonly activeJob = inject(DeviceStoreService).activeJob;
  private readonly battery = inject(BatteryStatusService);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly status = inject(DriverStatusProviderService);
  private readonly flagDown = inject(FlagDownService);
  private readonly alerts = inject(OutOfCradleAlertController);
  private readonly notices = inject(NoticePresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly destroyed = inject(DestroyRef);

  private isPluggedIn = true;
  private hasLeftVehicle = false;
  private outOfCradleCount = OutOfCradleState.ALL_IS_WELL;

  onReady(): void {
    this.isOutOfCradle()
      .pipe(
        switchMap((isOut) => (isOut ? this.isWaitingForWork() : of(false))),
        distinctUntilChanged(),
        // On one beat, whatever comes between: a loose plug must not put off the check for ever.
        switchMap((isDue) => (isDue ? timer(checkPeriod - (Date.now() % checkPeriod), checkPeriod) : EMPTY)),
        // The driver may take half a minute to answer.
        exhaustMap(() => this.runRecurringJob()),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
  }

  private isOutOfCradle(): Observable<boolean> {
    return this.appState.driverConfig.pipe(
      map((config) => asksDriver(config) || !!config?.bookOffOutOfCradle),
      distinctUntilChanged(),
      tap(() => (this.outOfCradleCount = OutOfCradleState.ALL_IS_WELL)),
      switchMap((isWanted) => (isWanted ? this.battery.batteryStatus$ : of({ isPlugged: true }))),
      map(({ isPlugged }) => {
        this.isPluggedIn = isPlugged;
        this.hasLeftVehicle &&= !isPlugged;
        return !isPlugged;
      }),
      distinctUntilChanged(),
    );
  }

  private isWaitingForWork(): Observable<boolean> {
    const { currentQueue, isOnJobOffer, driverStatus } = this.appState;
    return combineLatest([currentQueue, isOnJobOffer, driverStatus]).pipe(
      map(() => {
        if (this.appState.isEngaged) {
          this.outOfCradleCount = OutOfCradleState.ALL_IS_WELL;
        }
        return this.isDue;
      }),
    );
  }

  private get isDue(): boolean {
    return !this.isPluggedIn && this.appState.currentQueue.value !== null && !this.appState.isEngaged;
  }

  /** A check that fails must not be the last one. */
  private async runRecurringJob(): Promise<void> {
    try {
      const wasAsked = this.hasLeftVehicle ? await this.watchVehicle() : await this.askDriver();
      const queue = this.appState.currentQueue.value;
      if (!wasAsked && queue && this.isDue && this.appState.driverConfig.value?.bookOffOutOfCradle) {
        await this.checkCradle(queue);
      }
    } catch (error) {
      this.logger.error('runRecurringJob', error);
    }
  }

  /** The driver is away: if the vehicle drives all the same, it has a passenger. */
  private async watchVehicle(): Promise<false> {
    if (await this.isDriving()) {
      this.hasLeftVehicle = false;
      void this.startStreetHire();
    }
    return false;
  }

  /** Gives whether the driver had a question on the screen, which is enough for one check. */
  private async askDriver(): Promise<boolean> {
    const { driverConfig, driverStatus } = this.appState;
    if (!asksDriver(driverConfig.value) || driverStatus.value.onBreak) {
      return false;
    }
    const answer = await this.alerts.ask();
    if (answer === 'streetHire' || (answer === 'leaving' && (await this.isDriving()))) {
      void this.startStreetHire();
    } else if (answer) {
      this.hasLeftVehicle = !this.isPluggedIn;
    }
    return true;
  }

  /** A phone that doesn't know where it is may lie on a table. */
  private async isDriving(): Promise<boolean> {
    const fix = await this.status.geoposition;
    return (fix?.velocity ?? 0) >= drivingSpeed;
  }

  private async startStreetHire(): Promise<void> {
    if (this.appState.currentQueue.value === null || this.appState.isEngaged) {
      return;
    }
    try {
      await this.flagDown.sendFlagDown();
    } catch (error) {
      this.logger.error('startStreetHire', error);
    }
    const isUnseen = combineLatest([this.inBackground, this.activeJob]).pipe(
      map(([isInBackground, job]) => !!isInBackground && !!job?.isFlagDownJob),
    );
    timer(0, noticePeriod)
      .pipe(takeUntil(isUnseen.pipe(filter((isStillUnseen) => !isStillUnseen))))
      .subscribe(() => this.notices.present('JOB', 'outOfCradle.notifications.setAsStreethire'));
  }

  private async checkCradle(queue: QueueListItem): Promise<void> {
    this.outOfCradleCount++;
    if (this.outOfCradleCount === OutOfCradleState.WARNING) {
      await this.alerts.warn();
    } else if (this.outOfCradleCount === OutOfCradleState.FORCE_BOOK_OFF) {
      this.outOfCradleCount = OutOfCradleState.ALL_IS_WELL;
      this.alerts.closeWarning();
      this.appState.forceBookOff(queue);
      await this.errors.showAlert(ErrorCode.BOOK_OFF_OUT_OF_CRADLE, queue.name);
    }
  }
}

/** Only a driver who may take passengers in the street can have one now. */
function asksDriver(config: DriverConfig | null): boolean {
  return !!config?.canFlagDown && config.monitorChargingStatusForStreetHires;
}
