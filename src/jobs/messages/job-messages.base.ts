import { inject } from '@angular/core';
import { defer, map, Observable, timeout } from 'rxjs';

import { DeviceStoreService } from '../../app/state/device-store.service';
import { microdegrees } from '../../dispatch/messages/microdegrees';
import { AnyMsg } from '../../dispatch/messages/msg';
import { ofMessageType } from '../../dispatch/messages/of-message-type';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { answerTo } from '../../dispatch/socket/answer-to';
import {
  MessageNotSent,
  OutgoingMessage,
  SendMode,
  WebsocketService,
} from '../../dispatch/socket/websocket.service';
import { SumupAccessToken, SumupErrorCode } from '../../cardterminal/model/terminal-error';
import { firstValue } from '../../ui/streams';
import { ActiveJob } from '../model/active-job';
import { JobStop } from '../model/job-record';
import { readToken, tokenError } from './terminal-token';

const tokenTimeout = 60_000;

/** The job that a request for other stops is about, as the server knows it. */
export type ViaJob = Pick<ActiveJob, 'id' | 'generationId' | 'movementJobId'>;

/** What the driver tells the server on the way through a job, and what the server says about it. */
export abstract class JobMessagesBase {
  protected readonly websocket = inject(WebsocketService);
  protected readonly deviceStore = inject(DeviceStoreService);

  /** Every change of any job, as it arrives. */
  protected readonly jobChanges = this.websocket.message.pipe(
    ofMessageType(WsMsg.JobUpdate, WsMsg.JobCancel),
  );

  /** Waits for the link while that is down. */
  sendProblem({ jobId, reason }: { jobId?: number; reason: string }): Promise<void> {
    return this.websocket.send(
      Object.assign(new WsMsg.Problem(), { jobNo: jobId, problemDesc: reason }),
      SendMode.QUEUE_UNTIL_STABLE,
    );
  }

  /** The passenger did not show up. */
  sendAutoNoShowProblem(jobNo: number | undefined): Promise<void> {
    return this.websocket.send(Object.assign(new WsMsg.AutoNoShow(), { jobNo }));
  }

  protected sendRating(jobNo: number | undefined, isThumbsUp: boolean): Promise<void> {
    return this.websocket.send(
      Object.assign(new WsMsg.CustRatingResponse(), { jobNo, customerRating: isThumbsUp ? 1 : 0 }),
    );
  }

  /** Asks for other stops on the way. Bound the wait for the answer. */
  protected sendViaRequest(stops: readonly JobStop[], job: ViaJob): Observable<AnyMsg> {
    return this.websocket.sendThenRespond(
      Object.assign(new WsMsg.SetViasReq(), {
        jobGeneration: job.generationId,
        jobNo: job.id,
        movementJob: job.movementJobId,
        pAddr: stops.map(({ address }) => address),
        pCode: stops.map(({ postcode }) => postcode),
        pLat: stops.map(({ latitude }) => microdegrees(latitude)),
        pLong: stops.map(({ longitude }) => microdegrees(longitude)),
        qNo: stops.map(({ queue }) => queue?.id),
      }),
    );
  }

  /** Tells that the job, or the current movement of a shared one, is done. Ends when that has left the phone. */
  protected finish(message: OutgoingMessage): Observable<void> {
    return defer(() => this.websocket.send(message));
  }

  /** The same, ending with the server's receipt. Bound the wait for it. */
  protected finishWithAck(message: OutgoingMessage): Observable<void> {
    return answerTo(
      () => this.websocket.send(message),
      this.websocket.answersTo(message).pipe(map(() => undefined)),
    );
  }

  /** Asks the server for a new token for the card terminal. Every failure is a `TerminalError`. */
  async authTokenFromVEXO(): Promise<SumupAccessToken> {
    const answers = this.websocket.message.pipe(ofMessageType(WsMsg.TaxiSumupAuthorizeResp));
    const answer = await firstValue(
      answerTo(() => this.websocket.send(new WsMsg.TaxiSumupAuthorizeReq()), answers).pipe(
        timeout(tokenTimeout),
      ),
    ).catch((error: unknown) => {
      throw tokenError(
        error instanceof MessageNotSent ? SumupErrorCode.NETWORK_ERROR : SumupErrorCode.TRANSACTION_TIMEOUT,
      );
    });
    return readToken(answer);
  }
}
