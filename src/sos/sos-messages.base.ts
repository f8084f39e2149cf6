import { inject } from '@angular/core';

import { WsMsg } from '../dispatch/messages/ws-msg';
import { SendMode, WebsocketService } from '../dispatch/socket/websocket.service';

/** Calls for help. While the link is down they fail, unless the mode has them wait. */
export abstract class SosMessagesBase {
  private readonly websocket = inject(WebsocketService);

  /** Raises an emergency at the control centre. */
  sendSOSMsg(mode?: SendMode): Promise<void> {
    return this.websocket.send(new WsMsg.Emerg(), mode);
  }

  /** Asks the control centre to call the driver. */
  sendRTTMsg(): Promise<void> {
    return this.websocket.send(new WsMsg.RttReq());
  }
}
