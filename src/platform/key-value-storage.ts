import { inject, Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import type { PreferencesPlugin } from '@capacitor/preferences';
import { defer, firstValueFrom, timeout } from 'rxjs';

import { LoggingService } from '../logging/logging.service';
import { OrderedWrites, STORAGE_TIME_LIMIT } from './ordered-writes';

type PreferenceStorage = Pick<PreferencesPlugin, 'configure' | 'get' | 'set' | 'remove'>;

/**
 * The plugin would load its own way into a browser's storage first: a file more that each launch waits for, and without
 * which nobody could log in.
 */
const browserStorage: PreferenceStorage = {
  configure: () => Promise.resolve(),
  get: async ({ key }) => ({ value: localStorage.getItem(key) }),
  set: async ({ key, value }) => localStorage.setItem(key, value),
  remove: async ({ key }) => localStorage.removeItem(key),
};
const Preferences = registerPlugin<PreferenceStorage>('Preferences', { web: browserStorage });

/** What the app keeps on the phone, as JSON under plain keys. Secrets belong in the `SecureStorage`. */
@Injectable({ providedIn: 'root' })
export class KeyValueStorage {
  private readonly logger = inject(LoggingService).getLogger('KeyValueStorage');
  private opening?: Promise<void>;
  private readonly writes = new OrderedWrites<unknown>((key, value) =>
    value == null ? Preferences.remove({ key }) : Preferences.set({ key, value: JSON.stringify(value) }),
  );

  /** The value under the key, or null when there is none or it is damaged. */
  async get(key: string): Promise<unknown> {
    const { value } = await firstValueFrom(
      defer(async () => {
        await this.open();
        return Preferences.get({ key });
      }).pipe(timeout(STORAGE_TIME_LIMIT)),
    );
    try {
      return value && JSON.parse(value);
    } catch (error) {
      this.logger.error('get', `${key} is damaged and counts as empty`, error);
      return null;
    }
  }

  /** Null leaves nothing under the key. */
  async set(key: string, value: unknown): Promise<void> {
    await this.open();
    await this.writes.put(key, value);
  }

  /** Ends when what was last set under the key, or a later value, is on the phone. */
  async stored(key: string): Promise<void> {
    await this.open();
    await this.writes.stored(key);
  }

  /** What fails is tried again with the next key. */
  private open(): Promise<void> {
    // This group's keys carry no prefix.
    this.opening ??= Preferences.configure({ group: 'NativeStorage' }).catch((error: unknown) => {
      this.opening = undefined;
      throw error;
    });
    return this.opening;
  }
}
