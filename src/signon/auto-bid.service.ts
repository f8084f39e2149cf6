import { inject, Injectable } from '@angular/core';

import { WsMsg } from '../dispatch/messages/ws-msg';
import { SendMode, WebsocketService } from '../dispatch/socket/websocket.service';

/** Tells the dispatch server how far the driver bids for jobs automatically. */
@Injectable({ providedIn: 'root' })
export class AutoBidService {
  private readonly websocket = inject(WebsocketService);

  /** In metres; 0 switches automatic bids off. */
  sendAutoBidRequest(radius: number): Promise<void> {
    const request = Object.assign(new WsMsg.AutoBidReq(), { autoBidRadius: Math.round(radius) });
    return this.websocket.send(request, SendMode.QUEUE_UNTIL_STABLE);
  }
}
