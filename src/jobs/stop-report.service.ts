import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { filter } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { OutgoingMessage, SendMode, WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { isPaidByBookedCard } from './messages/job-complete-message';
import {
  ActiveJob,
  AuthFailureAction,
  JobProgressSnapshot,
  JobRecord,
  JobStop,
  StopReport,
} from './model/active-job';

/**
 * Tells the dispatch server what happens at the stops of the job: once, and in the order of the way. Each report stays
 * with its stop until it has left the phone, so neither a dead spot nor a restart loses one.
 */
@Injectable({ providedIn: 'root' })
export class StopReportService {
  private readonly logger = inject(LoggingService).getLogger('StopReportService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly websocket = inject(WebsocketService);
  private readonly translate = inject(TranslateService);

  /** The link has these already, or sends them as soon as it is up. */
  private readonly passedOn = new Set<StopReport>();

  onReady(): void {
    // The last shift, or the last run of the app, may have left some.
    this.appState.isSignedOn.pipe(filter(Boolean)).subscribe(() => this.sendAll());
  }

  /** Stores the report at the job's current stop, along with what the job becomes by it, and sends it. */
  report(job: ActiveJob, report: StopReport, changes: JobRecord = {}): void {
    const held = this.deviceStore.activeJob.value;
    if (held?.currentStop && this.deviceStore.isActiveJob(job)) {
      // In place, as a dialog may be working on the very stop.
      held.currentStop.unsent = [...(held.currentStop.unsent ?? []), report];
      this.deviceStore.updateActiveJob(held, changes);
      this.sendAll();
    }
  }

  /** Sends what the job has yet to tell. While the driver signs on, that waits for the server's yes. */
  sendAll(): void {
    const job = this.deviceStore.activeJob.value;
    if (!job || this.appState.driverStatus.value.isSigningOn) {
      return;
    }
    for (const stop of job.stops ?? []) {
      for (const report of stop.unsent ?? []) {
        if (!this.passedOn.has(report) && isDue(report, job)) {
          void this.send(report, this.messageOf(report, stop, job));
        }
      }
    }
  }

  private async send(report: StopReport, message: OutgoingMessage): Promise<void> {
    this.passedOn.add(report);
    try {
      await this.websocket.send(message, SendMode.QUEUE_UNTIL_SENT);
      this.forget(report);
    } catch (error) {
      this.logger.info('send', 'Left for the next sign-on', report.kind, error);
    } finally {
      this.passedOn.delete(report);
    }
  }

  private forget(report: StopReport): void {
    const job = this.deviceStore.activeJob.value;
    const stop = job?.stops?.find(({ unsent }) => unsent?.includes(report));
    if (job && stop) {
      const rest = stop.unsent?.filter((other) => other !== report);
      stop.unsent = rest?.length ? rest : undefined;
      this.deviceStore.updateActiveJob(job, {});
    }
  }

  private messageOf(
    report: StopReport,
    { countIn = 0, countOut = 0, movementOrdinal }: JobStop,
    job: ActiveJob,
  ): OutgoingMessage {
    switch (report.kind) {
      case 'street-hire':
        return Object.assign(new WsMsg.StreetHire(), { pob: true });
      case 'job-wanted':
        return Object.assign(new WsMsg.AutoCreateJob(), {
          fareAllAvailableTariffs: report.fareAllAvailableTariffs,
        });
      case 'arrived':
        return Object.assign(new WsMsg.Aa(), progressFields(report.progress));
      case 'on-board': {
        const { progress, signData, name } = report;
        return Object.assign(new WsMsg.Pob(), progressFields(progress), {
          countIn,
          countOut,
          signData,
          name,
        });
      }
      case 'cash-wanted':
        return Object.assign(new WsMsg.Problem(), {
          // The others of a shared ride may pay as they did.
          jobNo: job.movements?.[movementOrdinal]?.movementJobId ?? job.id,
          problemDesc: this.translate.instant('jobPayment.cardPayment.convertToCashByOffice') as string,
        });
    }
  }
}

function progressFields({ id, movementJobId, progress }: JobProgressSnapshot) {
  return { jobNo: id, movementJob: movementJobId, jobProgress: progress };
}

/** Whether the server still has to hear of it, for the job may have changed since. */
function isDue({ kind }: StopReport, job: ActiveJob): boolean {
  switch (kind) {
    case 'street-hire':
    case 'job-wanted':
      return job.id == null;
    case 'cash-wanted':
      return isPaidByBookedCard(job) && job.authFailureAction === AuthFailureAction.PAY_CASH;
    default:
      return true;
  }
}
