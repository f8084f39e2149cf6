import { Injectable } from '@angular/core';
import { from, Observable, switchMap } from 'rxjs';

import type { UnreadMessages } from '../app/header/unread-messages';
import { injectLazy, untilLoaded } from '../ui/inject-lazy';

/** Counts the messages for the first header that shows how many there are, and loads what receives them for that. */
@Injectable({ providedIn: 'root' })
export class LazyUnreadMessages implements UnreadMessages {
  private readonly messages = injectLazy(() =>
    import('./unread-messages.service').then((m) => m.UnreadMessagesService),
  );

  readonly count = new Observable<number>((subscriber) =>
    from(untilLoaded(this.messages))
      .pipe(switchMap(({ count }) => count))
      .subscribe(subscriber),
  );
}
