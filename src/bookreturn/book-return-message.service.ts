import { inject, Injectable } from '@angular/core';
import { map, Observable, timeout } from 'rxjs';

import { ofMessageType } from '../dispatch/messages/of-message-type';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { firstValue } from '../ui/streams';

/** How long the control centre may take for its answer, in milliseconds. */
const patience = 60_000;

export interface ReturnTrip {
  readonly pickupTime: Date;
  readonly passengerName: string;
  /** Of the journey out; absent for one that begins where the driver is. */
  readonly relatedJobNo?: number;
  readonly locationHint?: string;
}

/** Books the way back of a passenger with the control centre. */
@Injectable({ providedIn: 'root' })
export class BookReturnMessageService {
  private readonly socket = inject(WebsocketService);

  /** The answer has no mark of its own: the control centre writes to the driver, who reads it as any other message. */
  readonly bookReturnResponse: Observable<true> = this.socket.message.pipe(
    ofMessageType(WsMsg.Mail),
    map(() => true),
  );

  /** Those without an answer so far. */
  private readonly open = new Map<string, Promise<void>>();

  /**
   * Resolves when the control centre has answered; fails when it was not asked, or is silent for a minute. A trip that
   * is under way already, from whichever page, is not booked again.
   */
  sendBookReturnMsg(trip: ReturnTrip): Promise<void> {
    const key = JSON.stringify(trip);
    const booking = this.open.get(key) ?? this.book(trip).finally(() => this.open.delete(key));
    this.open.set(key, booking);
    return booking;
  }

  private async book(trip: ReturnTrip): Promise<void> {
    // Some phones tell that it has left them only after the answer.
    const answer = firstValue(this.bookReturnResponse.pipe(timeout(patience)));
    await Promise.all([answer, this.bookReturn(trip)]);
  }

  private async bookReturn(trip: ReturnTrip): Promise<void> {
    const message = new WsMsg.BookReturn();
    message.pTime = String(Math.floor(trip.pickupTime.getTime() / 1000));
    message.name = trip.passengerName;
    message.relatedJobNo = trip.relatedJobNo;
    message.locationHint = trip.locationHint || undefined;
    await this.socket.send(message);
  }
}
