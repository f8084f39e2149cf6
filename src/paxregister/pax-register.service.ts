import { inject, Injectable } from '@angular/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import { JobProgression } from '../jobs/model/job-record';
import {
  getPaxRegStopGroups,
  isDecided,
  lastStopServed,
  passengersOf,
  PaxRegStopGroup,
} from './model/stop-groups';
import { PaxRegReportService } from './pax-reg-report.service';
import { PaxRegisterController } from './pax-register.controller';

/** How the register was left: with every passenger decided, or without. */
export interface PaxRegisterResult {
  readonly role: 'confirm' | 'cancel';
}

/** The passenger register of the active job. */
@Injectable({ providedIn: 'root' })
export class PaxRegisterService {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly dialog = inject(PaxRegisterController);
  private readonly reports = inject(PaxRegReportService);

  private open?: Promise<unknown>;

  /** Those of the active job; none without one. */
  getPaxRegStopGroups(forArrival: boolean, includeFuture: boolean): PaxRegStopGroup[] {
    const job = this.deviceStore.activeJob.value;
    return job ? getPaxRegStopGroups(job, forArrival, includeFuture) : [];
  }

  /**
   * Has the driver take the register on the way to a state of the job, or look at it with `OFFER`. Resolves when that
   * is done and what has changed is reported. Two dialogs would decide on the same passengers: a step waits for the
   * one that the driver has open, and another look is none.
   */
  async handlePaxRegister(
    nextJobState: JobProgression,
    focusOnFutureStop = false,
  ): Promise<PaxRegisterResult> {
    while (this.open) {
      if (nextJobState === JobProgression.OFFER) {
        return { role: 'cancel' };
      }
      await this.open;
    }
    const register = this.takeRegister(nextJobState, focusOnFutureStop);
    this.open = register.catch(() => undefined).then(() => (this.open = undefined));
    return register;
  }

  private async takeRegister(
    nextJobState: JobProgression,
    focusOnFutureStop: boolean,
  ): Promise<PaxRegisterResult> {
    const forArrival = nextJobState >= JobProgression.POB;
    let isDataDirty = false;
    let isFocused = focusOnFutureStop;
    for (;;) {
      const groups = this.getPaxRegStopGroups(forArrival, true);
      if (groups.length === 0) {
        return { role: 'cancel' };
      }
      const role = await this.dialog.present(groups, nextJobState, isDataDirty, isFocused);
      isDataDirty ||= groups.flatMap(passengersOf).some(({ isDirty }) => isDirty);
      isFocused = false;
      if (role === 'jobUpdate') {
        continue;
      }
      if (role !== 'confirm') {
        this.storeStops();
        return { role: 'cancel' };
      }
      const passengers = this.getPaxRegStopGroups(forArrival, false).flatMap(passengersOf);
      if (passengers.every(isDecided)) {
        this.storeStops();
        // What was ticked off on the way here, or before the app was closed, may not have been reported.
        if (isDataDirty || (forArrival && passengers.some(({ isDriversWord }) => isDriversWord))) {
          await this.report(forArrival);
        }
        return { role };
      }
    }
  }

  /** Draws and stores what the dialog has decided on the very stops of the job. */
  private storeStops(): void {
    const job = this.deviceStore.activeJob.value;
    if (job) {
      this.deviceStore.updateActiveJob(job, { stops: job.stops });
    }
  }

  /** On the way to a stop, the job is still at the first of those that are served together there. */
  private async report(forArrival: boolean): Promise<void> {
    const job = this.deviceStore.activeJob.value;
    await this.reports.sendPaxRegMsg(job && forArrival ? lastStopServed(job) : undefined);
  }
}
