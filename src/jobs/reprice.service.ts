import { inject, Injectable } from '@angular/core';
import { combineLatest, defer, Subject } from 'rxjs';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { DeviceStoreService } from '../app/state/device-store.service';
import { microdegrees } from '../dispatch/messages/microdegrees';
import { WsMessage, WsMsg } from '../dispatch/messages/ws-msg';
import { MessageNotSent, WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { ActiveJob } from './model/active-job';
import { JobRecord, JobStop } from './model/job-record';

const answerTimeout = 60_000;

/** Asks the server for a new price. Its answer is the next update of the job. */
@Injectable({ providedIn: 'root' })
export class RepriceService {
  private readonly logger = inject(LoggingService).getLogger('RepriceService');
  private readonly websocket = inject(WebsocketService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly alerts = inject(ErrorAlertController);
  private readonly changes = new Subject<void>();

  /** The next update answers a request of the driver's, who need not be told that the job has changed. */
  suppressJobUpdateToastAlert = false;

  constructor() {
    // Nobody answers for a job that is gone, and nobody needs to know.
    this.deviceStore.jobHandover.subscribe(() => this.onJobUpdateComplete());
  }

  /** The price to another destination, which has a position and a postcode. */
  editDestinationReprice(destination: JobStop, job: ActiveJob): Promise<void> {
    return this.sendRepriceRequest(
      job,
      {
        dLat: microdegrees(destination.latitude),
        dLong: microdegrees(destination.longitude),
        dAddr: destination.address,
        dCode: destination.postcode,
      },
      { repriceRequested: true, repriceOnComplete: true },
    );
  }

  /** The price of the way that was driven. */
  jobCompleteReprice(job: ActiveJob): Promise<void> {
    return this.sendRepriceRequest(
      job,
      { tripDist: job.distance, tripDeadDist: job.deadDistance },
      { repriceRequested: true },
    );
  }

  /** The job has been updated, or cancelled. */
  onJobUpdateComplete(): void {
    this.suppressJobUpdateToastAlert = false;
    this.changes.next();
  }

  private async sendRepriceRequest(
    job: ActiveJob,
    fields: Partial<WsMessage<'PriceCalcRequest'>>,
    mark: JobRecord,
  ): Promise<void> {
    const request = Object.assign(new WsMsg.PriceCalcRequest(), fields, {
      jobNo: job.id,
      movementJob: job.movementJobId,
    });
    this.deviceStore.updateActiveJob(job, mark);
    this.suppressJobUpdateToastAlert = true;
    try {
      await firstValue(
        combineLatest([
          this.changes.pipe(this.websocket.answerWithin(answerTimeout)),
          // Some phones tell that it has left them only after the answer.
          defer(() => this.websocket.send(request)),
        ]),
      );
    } catch (error) {
      this.logger.warn('sendRepriceRequest', error);
      this.suppressJobUpdateToastAlert = false;
      if (error instanceof MessageNotSent) {
        const { repriceRequested, repriceOnComplete } = job;
        this.deviceStore.updateActiveJob(job, { repriceRequested, repriceOnComplete });
      } else {
        void this.alerts.showToast(ErrorCode.RE_PRICE_REQ);
      }
      throw error;
    }
  }
}
