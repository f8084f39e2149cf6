import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { DeviceStoreService } from '../app/state/device-store.service';
import { KeyValueStorage } from '../platform/key-value-storage';

interface Draft {
  readonly driverUserId: number | null;
  readonly text: string;
}

const key = 'CHAT_DRAFT';

/** What the driver has written and not sent. It waits on the phone, whatever comes in between. */
@Injectable({ providedIn: 'root' })
export class ChatDraftService {
  private readonly storage = inject(KeyValueStorage);
  private readonly user = toSignal(inject(DeviceStoreService).user, { requireSync: true });
  private readonly draft = signal<Draft | null>(null);

  readonly text = computed(() => {
    const draft = this.draft();
    return draft && draft.driverUserId === (this.user()?.id ?? null) ? draft.text : '';
  });

  constructor() {
    void this.storage.get(key).then((stored) => {
      const { text, driverUserId = null } = (stored ?? {}) as Partial<Draft>;
      if (typeof text === 'string') {
        // The driver may have begun to write meanwhile.
        this.draft.update((draft) => draft ?? { text, driverUserId });
      }
    });
  }

  keep(text: string): void {
    const draft = { text, driverUserId: this.user()?.id ?? null };
    this.draft.set(draft);
    void this.storage.set(key, text ? draft : null);
  }

  /** Has a text wait that was not written here. */
  add(text: string): void {
    this.keep([this.text(), text].filter(Boolean).join(' '));
  }
}
