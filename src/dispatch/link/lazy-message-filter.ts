import { Injectable } from '@angular/core';

import type { MessageFilter, OutgoingMessage } from '../socket/message-filter';
import { injectLazy, untilLoaded } from '../../ui/inject-lazy';

/** Stands for what stamps each message from launch on. Nothing is sent before the first screen is there. */
@Injectable({ providedIn: 'root' })
export class LazyMessageFilter implements MessageFilter {
  private readonly filter = injectLazy(() =>
    import('./driver-status-provider.service').then((m) => m.DriverStatusProviderService),
  );

  async bindToMessage<T extends OutgoingMessage>(message: T): Promise<T> {
    return (await untilLoaded(this.filter)).bindToMessage(message);
  }
}
