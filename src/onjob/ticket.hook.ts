/*
 * On the step to POB, asks the driver for a ticket number, sends it, and only then marks the
 * movement as having one. The outcome is 'stay' when the dialog gives null or the sending fails,
 * and empty otherwise. As the mark comes last, a failed attempt leaves the ticket still needed,
 * and the next pass asks again.
 */
import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobStageService } from '../jobs/job-stage.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { JobMovement, JobProgression } from '../jobs/model/job-record';
import { LoggingService } from '../logging/logging.service';
import { isNobodyThere } from '../paxregister/model/stop-groups';
import { TicketNumModalService } from '../ticket/ticket-num-modal.service';
import { TicketNumService } from '../ticket/ticket-num.service';
import type { HookOutcome, ProgressionHook, ProgressionStep } from './progression-hook';

/** Takes the passenger's ticket, once for each journey that was sold against one. */
@Injectable({ providedIn: 'root' })
export class TicketHook implements ProgressionHook {
  private readonly logger = inject(LoggingService).getLogger('TicketHook');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly stage = inject(JobStageService);
  private readonly dialog = inject(TicketNumModalService);
  private readonly tickets = inject(TicketNumService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);

  async pass({ job, state }: ProgressionStep): Promise<HookOutcome> {
    // Without an ordinal the index is -1, which finds no movement, so no ticket is asked for.
    const movement = job.movements?.[job.movementOrdinal ?? -1];
    const isNeeded = !!movement?.needsTicketNum && !movement.hasTicketNum;
    // Who does not ride has no ticket to show.
    if (state !== JobProgression.POB || !isNeeded || isNobodyThere(job)) {
      return {};
    }
    const ticketNum = await this.dialog.present(this.stage.whenLeft(job));
    if (ticketNum === null) {
      return 'stay';
    }
    // Under the number that it has by now.
    const jobId = this.deviceStore.activeJob.value?.id;
    // A session without a number gives null, which becomes undefined here.
    const taxiNo = this.appState.session.value?.taxiNo ?? undefined;
    try {
      await this.alerts.whileLoading(undefined, () => this.tickets.sendTicketNum(jobId, taxiNo, ticketNum));
    } catch (error) {
      this.logger.warn('pass', error);
      // Not awaited, so the outcome doesn't wait for the toast.
      void this.errors.showToast(ErrorCode.TICKET_NUM);
      return 'stay';
    }
    this.markAsTaken(job, movement);
    return {};
  }

  /** The way may have changed since the driver was asked. */
  private markAsTaken(job: ActiveJob, { movementJobId }: JobMovement): void {
    // Starts from the movements in the store, not from those of `job`, which may be out of date
    // after the dialog and the sending. The match goes by id because places can shift: a movement
    // asked about at index 1 is still found at index 0. If it is gone, no movement is marked.
    const movements = this.deviceStore.activeJob.value?.movements?.map((movement) =>
      movement.movementJobId === movementJobId ? { ...movement, hasTicketNum: true } : movement,
    );
    this.deviceStore.updateActiveJob(job, { movements });
  }
}
