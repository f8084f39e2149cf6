import { inject, Injectable } from '@angular/core';
import { firstValueFrom, from, timeout } from 'rxjs';

import { OrderedWrites, STORAGE_TIME_LIMIT } from './ordered-writes';
import { Platform } from './platform';

/** Secrets in the phone's own credential storage. A browser has none: there they last until the page closes. */
@Injectable({ providedIn: 'root' })
export class SecureStorage {
  private readonly isDevice = inject(Platform).isDevice;
  private readonly memory = new Map<string, string>();
  private readonly writes = new OrderedWrites<string | null>(async (key, value) => {
    const { Keychain, KeychainAccess } = await loadKeychain();
    // Jobs change while the phone is locked in its cradle.
    await (value === null
      ? Keychain.remove(key)
      : Keychain.set(key, value, false, false, KeychainAccess.afterFirstUnlockThisDeviceOnly));
  });

  async get(key: string): Promise<string | null> {
    if (!this.isDevice) {
      return this.memory.get(key) ?? null;
    }
    const { Keychain } = await loadKeychain();
    const value = await firstValueFrom(from(Keychain.get(key, false)).pipe(timeout(STORAGE_TIME_LIMIT)));
    return typeof value === 'string' ? value : null;
  }

  /** Null leaves nothing under the key. */
  async set(key: string, value: string | null): Promise<void> {
    if (this.isDevice) {
      await this.writes.put(key, value);
    } else if (value === null) {
      this.memory.delete(key);
    } else {
      this.memory.set(key, value);
    }
  }
}

let plugin: typeof import('@aparajita/capacitor-secure-storage') | undefined;

/**
 * It brings much with it that a browser never needs. Imported only once, as even that of a loaded file takes a moment, in
 * which the driver may close the app: what has just been changed must be on the phone by then.
 */
async function loadKeychain() {
  plugin ??= await import('@aparajita/capacitor-secure-storage');
  return { Keychain: plugin.SecureStorage, KeychainAccess: plugin.KeychainAccess };
}
