import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { KeyValueStorage } from '../platform/key-value-storage';
import { ChatMessagesService } from './chat-messages.service';

interface Draft {
  readonly text: string;
  /** The driver and fleet of the conversation, as text. */
  readonly owner: string;
}

const key = 'CHAT_DRAFT';

/** What the driver has written and not sent. It waits on the phone, whatever comes in between. */
@Injectable({ providedIn: 'root' })
export class ChatDraftService {
  private readonly storage = inject(KeyValueStorage);
  private readonly owner = toSignal(inject(ChatMessagesService).ownerChanges, { requireSync: true });
  private readonly draft = signal<Draft | null>(null);

  readonly text = computed(() => {
    const draft = this.draft();
    return draft?.owner === String(this.owner()) ? draft.text : '';
  });

  constructor() {
    void this.storage.get(key).then((stored) => {
      const draft = (stored ?? {}) as Partial<Draft>;
      if (typeof draft.text === 'string') {
        // The driver may have begun to write meanwhile.
        this.draft.update((begun) => begun ?? (draft as Draft));
      }
    });
  }

  keep(text: string): void {
    const draft = { text, owner: String(this.owner()) };
    this.draft.set(draft);
    void this.storage.set(key, text ? draft : null);
  }

  /** Has a text wait that was not written here. */
  add(text: string): void {
    this.keep([this.text(), text].filter(Boolean).join(' '));
  }
}
