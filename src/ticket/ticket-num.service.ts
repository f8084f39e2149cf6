import { inject, Injectable } from '@angular/core';

import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';

/** Tells the control centre the number of a passenger's ticket. */
@Injectable({ providedIn: 'root' })
export class TicketNumService {
  private readonly websocket = inject(WebsocketService);

  /** Fails while the link is down. */
  sendTicketNum(
    jobNo: number | undefined,
    taxiNo: number | string | undefined,
    ticketNum: string,
  ): Promise<void> {
    return this.websocket.send(Object.assign(new WsMsg.TicketNum(), { jobNo, ticketNum, taxiNo }));
  }
}
