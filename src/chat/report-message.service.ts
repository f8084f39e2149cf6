import { inject, Injectable } from '@angular/core';

import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';

/** Tells the dispatch server what the driver writes. */
@Injectable({ providedIn: 'root' })
export class ReportMessageService {
  private readonly websocket = inject(WebsocketService);

  /** Fails while the link is down. */
  send(text: string): Promise<void> {
    return this.websocket.send(Object.assign(new WsMsg.Report(), { body: text }));
  }
}
