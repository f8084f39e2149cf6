import { inject, Injectable } from '@angular/core';
import { Observable } from 'rxjs';

import { ofMessageType } from '../dispatch/messages/of-message-type';
import { readEach } from '../dispatch/messages/read-each';
import { toText } from '../dispatch/messages/settings';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';

export interface BroadcastMessage {
  readonly body: string;
  /** 0 for one that the control centre has not numbered. */
  readonly messageNo: number;
  readonly operator: string;
}

/** Texts of the control centre that come over the dispatch link. */
@Injectable({ providedIn: 'root' })
export class MailMessageService {
  private readonly websocket = inject(WebsocketService);

  readonly broadcastMessage: Observable<BroadcastMessage> = this.websocket.message.pipe(
    ofMessageType(WsMsg.Mail),
    readEach(({ body, mailNo, operatorName }) => ({
      body: toText(body) ?? '',
      messageNo: parseInt(toText(mailNo) ?? '', 10) || 0,
      operator: toText(operatorName) ?? '',
    })),
  );

  /** Tells which option was chosen on a numbered message. Fails while the link is down. */
  send(mailNo: number, optionNo: number): Promise<void> {
    return this.websocket.send(
      Object.assign(new WsMsg.MailResp(), { mailNo: String(mailNo), optionNo: String(optionNo) }),
    );
  }
}
