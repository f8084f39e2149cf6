import { inject, Injectable } from '@angular/core';
import { combineLatest, distinctUntilChanged, map, Observable } from 'rxjs';

import { UnreadMessages } from '../app/header/unread-messages';
import { BroadcastModalController } from '../broadcasts/broadcast-modal.controller';
import { ChatMessagesService } from './chat-messages.service';

/** Of the chat mail and of the broadcasts. */
@Injectable({ providedIn: 'root' })
export class UnreadMessagesService implements UnreadMessages {
  readonly count: Observable<number> = combineLatest([
    inject(ChatMessagesService).unreadMessages,
    inject(BroadcastModalController).messages,
  ]).pipe(
    map(([chats, broadcasts]) => chats.length + broadcasts.length),
    distinctUntilChanged(),
  );
}
