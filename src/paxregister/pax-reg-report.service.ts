import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { catchError, filter, map, merge, NEVER, Observable, of, pairwise, switchMap, timer } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { WsMessage, WsMsg } from '../dispatch/messages/ws-msg';
import { LinkState, SendMode, WebsocketService } from '../dispatch/socket/websocket.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import type { PaxRegMessage } from './model/pax-reg-message';

/** How long the server has for its answer, and a refused report for getting right, in milliseconds. */
const patience = 10_000;

/**
 * Tells the control centre who was there and who was not. A report is kept on the phone until the server has answered
 * it, through restarts and shifts, and no job waits for it longer than for its first attempt.
 */
@Injectable({ providedIn: 'root' })
export class PaxRegReportService {
  private readonly logger = inject(LoggingService).getLogger('PaxRegReportService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly websocket = inject(WebsocketService);
  private readonly translate = inject(TranslateService);

  /** The reports that are on their way, by their identity in the queue. */
  private readonly underWay = new Set<string>();
  private isMidSend = false;

  /** Nobody waits any more for an answer to what was sent. */
  private readonly attemptEnds: Observable<unknown> = merge(
    this.websocket.readyState.pipe(
      switchMap((state) => (state === LinkState.OPEN ? timer(patience) : NEVER)),
    ),
    // What the last connection has taken may have gone under with it.
    this.websocket.readyState.pipe(
      pairwise(),
      filter(([state]) => state === LinkState.OPEN),
    ),
    this.appState.isSignedOn.pipe(filter((isSignedOn) => !isSignedOn)),
  );

  onReady(): void {
    merge(this.appState.isSignedOn, this.appState.session).subscribe(() => void this.processPaxRegMsgQueue());
  }

  /**
   * Reports the register of the active job up to a stop. Resolves when the server has answered, or when the first
   * attempt has come to nothing: the next one is then on its way, before anything that the caller sends.
   */
  async sendPaxRegMsg(lastStopIndex?: number): Promise<void> {
    const job = this.deviceStore.activeJob.value;
    const fleetID = this.appState.session.value?.fleet?.fleetID;
    if (!job?.stops?.length || fleetID === undefined) {
      return;
    }
    const report: PaxRegMessage = {
      qID: crypto.randomUUID(),
      jobID: job.id ?? null,
      fleetID,
      ...this.getPaxRegArrays(job, lastStopIndex ?? job.currentDestinationIndex),
      currentTime: Math.round(Date.now() / 1000),
    };
    // It says all that an earlier one of the same job does, which must not come after it.
    const others = this.queue.filter(
      ({ jobID, fleetID }) => jobID !== report.jobID || fleetID !== report.fleetID,
    );
    this.deviceStore.setPaxRegMsgQueue([...others, report]);
    await new Promise<void>((resolve) => void this.deliver(report, resolve));
  }

  /** Sends what is left from before, the oldest first and one at a time. */
  private async processPaxRegMsgQueue(): Promise<void> {
    if (this.isMidSend) {
      return;
    }
    this.isMidSend = true;
    const isNext = (report: PaxRegMessage) => this.isDue(report) && !this.underWay.has(report.qID);
    try {
      for (let report; (report = this.queue.find(isNext));) {
        await this.deliver(report);
      }
    } finally {
      this.isMidSend = false;
    }
  }

  /** Tries until the server answers or the shift ends. Calls back as soon as nobody need wait for that. */
  private async deliver(report: PaxRegMessage, release: () => void = () => undefined): Promise<void> {
    this.underWay.add(report.qID);
    for (let attempts = 1; this.isDue(report); attempts++) {
      const message = toMessage(report);
      const answer = firstValue(this.answerTo(message));
      // While the link is down the message waits in front of those that the driver's next steps send.
      await this.websocket.send(message, SendMode.QUEUE_UNTIL_STABLE).catch(() => undefined);
      if (attempts > 1 || this.websocket.readyState.value !== LinkState.OPEN) {
        release();
      }
      const outcome = await answer;
      if (outcome !== 'none') {
        this.removeFromMsgQueue(report.qID);
      }
      if (outcome === 'refused') {
        setTimeout(() => this.reportAgain(report), patience);
      }
    }
    this.underWay.delete(report.qID);
    release();
  }

  private answerTo(message: WsMessage<'PassengerRegister'>): Observable<'taken' | 'refused' | 'none'> {
    return merge(
      this.websocket.answersTo(message).pipe(
        map(() => 'taken' as const),
        catchError((error: unknown) => {
          this.logger.warn('answerTo', error);
          return of('refused' as const);
        }),
      ),
      this.attemptEnds.pipe(map(() => 'none' as const)),
    );
  }

  private getPaxRegArrays(
    { stops = [] }: ActiveJob,
    lastStopIndex: number,
  ): Pick<PaxRegMessage, 'accUserArray' | 'regArray'> {
    const details = stops
      .slice(0, lastStopIndex + 1)
      .map(({ isPaxReg, paxRegDetails }) => (isPaxReg ? paxRegDetails : undefined));
    // Without a reason, an absent passenger would count as present.
    const notPresent = this.translate.instant('paxRegister.reasons.notPresent') as string;
    return {
      accUserArray: details.map((passenger) => passenger?.uid ?? 0),
      regArray: details.map((passenger) =>
        passenger?.isPresent === false ? passenger.absenceReason?.trim() || notPresent : '',
      ),
    };
  }

  /** The job has changed under the report: by now the phone knows it as the server does. */
  private reportAgain({ jobID }: PaxRegMessage): void {
    if (this.deviceStore.isActiveJob({ id: jobID ?? undefined })) {
      void this.sendPaxRegMsg();
    }
  }

  private isDue({ qID, fleetID }: PaxRegMessage): boolean {
    return (
      this.appState.isSignedOn.value &&
      this.appState.session.value?.fleet?.fleetID === fleetID &&
      this.queue.some((report) => report.qID === qID)
    );
  }

  private removeFromMsgQueue(qID: string): void {
    this.deviceStore.setPaxRegMsgQueue(this.queue.filter((report) => report.qID !== qID));
  }

  private get queue(): readonly PaxRegMessage[] {
    return this.deviceStore.paxRegMsgQueue.value ?? [];
  }
}

function toMessage({
  jobID,
  regArray,
  accUserArray,
  currentTime,
}: PaxRegMessage): WsMessage<'PassengerRegister'> {
  return Object.assign(new WsMsg.PassengerRegister(), {
    jobNo: jobID,
    paxRegNoshow: [...regArray],
    addrsAccuser: [...accUserArray],
    currentTime: String(currentTime),
    asynchronous: true,
  });
}
