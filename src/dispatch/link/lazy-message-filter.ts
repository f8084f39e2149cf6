import { Injectable, injectAsync } from '@angular/core';

import type { MessageFilter, OutgoingMessage } from '../socket/message-filter';

/** Stands for what stamps each message from launch on. Nothing is sent before the first screen is there. */
@Injectable({ providedIn: 'root' })
export class LazyMessageFilter implements MessageFilter {
  private readonly filter = injectAsync(() =>
    import('./driver-status-provider.service').then((m) => m.DriverStatusProviderService),
  );

  async bindToMessage<T extends OutgoingMessage>(message: T): Promise<T> {
    return (await this.filter()).bindToMessage(message);
  }
}
