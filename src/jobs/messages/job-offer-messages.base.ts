import { inject } from '@angular/core';
import { Observable, ObservableInput } from 'rxjs';

import { ofMessageType } from '../../dispatch/messages/of-message-type';
import { readEach } from '../../dispatch/messages/read-each';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { SendMode, WebsocketService } from '../../dispatch/socket/websocket.service';
import { ActiveJob } from '../model/active-job';
import { JobMessageParser } from '../model/job-message-parser';
import { JobRecord } from '../model/job-record';

/** The offers that the dispatch server makes, and the driver's answers. */
export abstract class JobOfferMessagesBase {
  protected readonly websocket = inject(WebsocketService);

  readonly jobOfferMessage = this.offers(WsMsg.Job);
  readonly fojOfferMessage = this.offers(WsMsg.FojOffer);

  /** Waits for the server's word only where the offer asks for that. It may never come. */
  accept({ id, despatchMethod, waitForAcceptAck }: ActiveJob): ObservableInput<unknown> {
    const message = Object.assign(new WsMsg.Accept(), { jobNo: id, despMethod: despatchMethod });
    return waitForAcceptAck ? this.websocket.sendThenRespond(message) : this.websocket.send(message);
  }

  acceptFoj({ id }: ActiveJob): Observable<unknown> {
    return this.websocket.sendThenRespond(Object.assign(new WsMsg.FojOfrAcc(), { jobNo: id }));
  }

  rejectFoj({ id }: ActiveJob): Observable<unknown> {
    return this.websocket.sendThenRespond(Object.assign(new WsMsg.FojOfrRej(), { jobNo: id }));
  }

  /** Goes back to where the offer came from, and waits for the link while that is down. */
  reject(
    { id, origin }: ActiveJob,
    /** This reject has the consequences of too many. */
    qBookOff = false,
    autoReject = false,
    /** In the driver's language. */
    autoRejectReason?: string,
  ): Promise<void> {
    const message = Object.assign(new WsMsg.Reject(), {
      jobNo: id,
      autoReject,
      autoRejectReason,
      qBookOff: qBookOff || undefined,
    });
    message.address = origin;
    return this.websocket.send(message, SendMode.QUEUE_UNTIL_STABLE);
  }

  private offers(kind: typeof WsMsg.Job): Observable<JobRecord> {
    return this.websocket.message.pipe(ofMessageType(kind), readEach(JobMessageParser.init));
  }
}
