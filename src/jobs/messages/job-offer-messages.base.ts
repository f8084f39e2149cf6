import { inject } from '@angular/core';
import { Observable } from 'rxjs';

import { ofMessageType } from '../../dispatch/messages/of-message-type';
import { readEach } from '../../dispatch/messages/read-each';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { OutgoingMessage, SendMode, WebsocketService } from '../../dispatch/socket/websocket.service';
import { firstValue, timeoutFirst } from '../../ui/streams';
import { ActiveJob } from '../model/active-job';
import { JobMessageParser } from '../model/job-message-parser';
import { JobRecord } from '../model/job-record';

const answerTimeout = 10_000;

/** The offers that the dispatch server makes, and the driver's answers. */
export abstract class JobOfferMessagesBase {
  protected readonly websocket = inject(WebsocketService);

  readonly jobOfferMessage = this.offers(WsMsg.Job);
  readonly fojOfferMessage = this.offers(WsMsg.FojOffer);

  /** Waits for the server's word only where the offer asks for that, and then for 10 s at most. */
  async accept({ id, despatchMethod, waitForAcceptAck }: ActiveJob): Promise<void> {
    const message = Object.assign(new WsMsg.Accept(), { jobNo: id, despMethod: despatchMethod });
    await (waitForAcceptAck ? this.request(message) : this.websocket.send(message));
  }

  acceptFoj({ id }: ActiveJob): Promise<void> {
    return this.request(Object.assign(new WsMsg.FojOfrAcc(), { jobNo: id }));
  }

  rejectFoj({ id }: ActiveJob): Promise<void> {
    return this.request(Object.assign(new WsMsg.FojOfrRej(), { jobNo: id }));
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

  private async request(message: OutgoingMessage): Promise<void> {
    await firstValue(this.websocket.sendThenRespond(message).pipe(timeoutFirst(answerTimeout)));
  }
}
