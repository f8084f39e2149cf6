import { inject } from '@angular/core';
import { Observable } from 'rxjs';

import { MessageClass } from '../dispatch/messages/msg';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { readEach } from '../dispatch/messages/read-each';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { SendMode, WebsocketService } from '../dispatch/socket/websocket.service';
import { QueueBaseWithPosition } from './model/queue-base';
import { QueueId, queueNumber } from './model/queue-id';
import { ForcedBookStatusChange, QueuePosition } from './model/queue-position';
import { QueueStats } from './model/queue-stats';
import { QueueStatus } from './model/queue-status';

/** The dispatch server's queue messages as queue records, and the requests that the queue list makes. */
export abstract class QueueMessagesBase {
  private readonly socket = inject(WebsocketService);

  readonly queueStatusMessage = this.records(QueueStatus.init, WsMsg.QStatus);
  readonly queueStatsMessage = this.records(QueueStats.init, WsMsg.QList);
  readonly queuePositionMessage = this.records(QueuePosition.init, WsMsg.QPos);
  readonly forceBookStatusChangeMessage = this.records(
    ForcedBookStatusChange.init,
    WsMsg.CmndBookOn,
    WsMsg.CmndBookOff,
  );
  readonly updatedQueueDataMessage = this.records(QueueBaseWithPosition.init, WsMsg.QDefUpdateResp);
  /** The queue definitions have changed. */
  readonly onNewPolyQueueMessage = this.records(() => undefined, WsMsg.NewPolyQueues);

  /**
   * Whether the next request for the counts asks to hear of new jobs to bid for. Sign-on takes it back, so that
   * the jobs that are there already are not announced as new.
   */
  shouldAnnounceNewBiddableJobs = false;

  /** Asks for the counts of queues. Who watches the list asks again soon, so a request that fails is let go. */
  sendQueueListRequest(queues: readonly (QueueId | { readonly id: QueueId })[]): void {
    const request = new WsMsg.QListReq();
    request.qNo = queues.map((queue) => queueNumber(typeof queue === 'object' ? queue.id : queue));
    request.announceNewBiddableJobs = this.shouldAnnounceNewBiddableJobs;
    this.shouldAnnounceNewBiddableJobs = true;
    void this.socket.send(request, SendMode.FIRE_AND_FORGET);
  }

  sendUpdatedQueueListRequest(taxiNo: string | number | null): Promise<void> {
    const request = new WsMsg.QDefUpdateReq();
    request.taxiNo = taxiNo;
    return this.socket.send(request);
  }

  sendBookedOnSyncRequest(taxiNo: string | number | null): Promise<void> {
    const request = new WsMsg.BookedOnSyncReq();
    request.taxiNo = taxiNo;
    return this.socket.send(request);
  }

  /** Confirms the place on a queue that the server gave, or asks for the one that the driver had before a break. */
  ackForcedBookOnRequest({
    id,
    position,
  }: {
    readonly id: QueueId;
    readonly position?: number;
  }): Promise<void> {
    const request = new WsMsg.QBkOn();
    request.qNo = queueNumber(id);
    request.qPos = position?.toString();
    return this.socket.send(request);
  }

  private records<Kinds extends readonly MessageClass<never>[], Result>(
    read: (message: InstanceType<Kinds[number]>) => Result,
    ...kinds: Kinds
  ): Observable<Result> {
    return this.socket.message.pipe(ofMessageType(...kinds), readEach(read));
  }
}
