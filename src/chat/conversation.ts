import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AlertSoundService } from '../app/device/alert-sound.service';
import { LoggingService } from '../logging/logging.service';
import { ChatMessagesService } from './chat-messages.service';
import { ConversationSightService } from './conversation-sight.service';
import { earliestChatId, isUnread, mergeChats } from './model/chat-list';
import type { ChatMessage } from './model/chat-message';
import { groupByDay } from './model/message-days';

/** The messages on the page, as far back as the driver has read. Lives as long as the page. */
@Injectable()
export class Conversation {
  private readonly logger = inject(LoggingService).getLogger('DispatchPage');
  private readonly chat = inject(ChatMessagesService);
  private readonly sounds = inject(AlertSoundService);
  private readonly isInSight = inject(ConversationSightService).isInSight;
  private readonly owner = this.chat.owner;

  /** Oldest first; null until there are some to show, or until it is known that there are none. */
  private readonly messages = signal<readonly ChatMessage[] | null>(null);
  private readonly work = signal(0);
  private isSearching = false;

  readonly days = computed(() => groupByDay(this.messages()?.filter((message) => !isUnread(message)) ?? []));
  /** Those that have come since the page was opened, until the driver has seen them. */
  readonly newMessages = computed(() => this.messages()?.filter(isUnread) ?? []);
  readonly isEmpty = computed(() => this.messages()?.length === 0 && !this.inProgress());
  readonly inProgress = computed(() => this.work() > 0);
  /** The newest messages could not be fetched: what is shown may be old. */
  readonly isOutdated = signal(false);
  /** The driver has not scrolled away from the newest message. */
  readonly isAtEnd = signal(true);

  constructor() {
    this.chat.messages.pipe(takeUntilDestroyed()).subscribe((messages) => {
      if (messages) {
        this.add(messages);
      }
    });
    effect(() => {
      const messages = this.newMessages();
      if (messages.length > 0 && this.isAtEnd() && this.isInSight()) {
        untracked(() => {
          this.chat.markMessagesAsRead(messages);
          void this.sounds.stop('chatAlertSound');
        });
      }
    });
    inject(DestroyRef).onDestroy(() => {
      void this.sounds.stop('chatAlertSound');
      const messages = this.messages();
      if (messages?.length) {
        this.chat.cacheMessages(messages, this.owner);
      }
    });
    void this.refresh();
  }

  async refresh(): Promise<void> {
    this.isOutdated.set(false);
    await this.showProgress(async () => {
      try {
        await this.chat.refreshChatCache();
      } catch (error) {
        this.logger.warn('refresh', error);
        this.isOutdated.set(true);
        this.add([]);
      }
    });
  }

  /** Fetches what was written before the first message on the page. */
  async searchBack(): Promise<void> {
    if (this.isSearching) {
      return;
    }
    this.isSearching = true;
    await this.showProgress(async () => {
      try {
        const older = await this.chat.getBackSearchedChatMessages(earliestChatId(this.messages()));
        this.add(older.map((message) => ({ ...message, hasViewed: true })));
      } catch (error) {
        // The next time that the driver gets here is the next try.
        this.logger.warn('searchBack', error);
      }
    });
    this.isSearching = false;
  }

  private add(messages: readonly ChatMessage[]): void {
    this.messages.update((shown) => mergeChats(messages, shown ?? []).reverse());
  }

  private async showProgress(work: () => Promise<void>): Promise<void> {
    this.work.update((count) => count + 1);
    await work();
    this.work.update((count) => count - 1);
  }
}
