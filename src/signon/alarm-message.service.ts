import { inject, Injectable } from '@angular/core';
import { defer, filter, switchMap, timeout } from 'rxjs';

import { WsMsg } from '../dispatch/messages/ws-msg';
import { LinkState, SendMode, WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';

const longestWait = 5_000;

/** Raises an alarm with a text of the app's own at the control centre. */
@Injectable({ providedIn: 'root' })
export class AlarmMessageService {
  private readonly logger = inject(LoggingService).getLogger('AlarmMessageService');
  private readonly websocket = inject(WebsocketService);

  /** Settles when the text has left the phone, and after 5 s whatever happens: what the caller does next must go on. */
  async send(text: string): Promise<void> {
    const alarm = Object.assign(new WsMsg.Alarm(), { reason: text });
    const sent = defer(() => this.websocket.send(alarm, SendMode.QUEUE_UNTIL_STABLE)).pipe(
      switchMap(() => this.websocket.readyState),
      filter((state) => state === LinkState.OPEN),
      timeout(longestWait),
    );
    await firstValue(sent).catch((error: unknown) => this.logger.warn('send', error));
  }
}
