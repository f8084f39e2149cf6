import { inject, Injectable } from '@angular/core';

import { TopDialog, TopLayerService } from '../app/alerts/top-layer.service';
import type { TimedMessage } from './model/timed-message';
import { TimedMessageModalComponent, TimedMessageOptions } from './timed-message-modal.component';

/**
 * Shows messages above everything else. The role it closes with says what the driver has done: "confirm" has read them,
 * "reply" has answered, "mic" wants to dictate an answer; after "timeout", "backdrop" and "error" they are still unread.
 */
@Injectable({ providedIn: 'root' })
export class TimedMessageController {
  private readonly topLayer = inject(TopLayerService);

  present(message: readonly TimedMessage[], opts: TimedMessageOptions = {}): TopDialog {
    const popup = this.topLayer.present(TimedMessageModalComponent, { message, opts }, opts.title);
    // A page that embeds the app, or a map of its own, may want to draw itself anew.
    void popup.onDidDismiss().then(() => window.top?.postMessage('onDidDismiss-fs-modal', '*'));
    return popup;
  }
}
