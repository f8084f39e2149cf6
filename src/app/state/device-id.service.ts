import { inject, Injectable } from '@angular/core';

import { AppInfo } from '../../platform/app-info';
import { KeyValueStorage } from '../../platform/key-value-storage';
import { Platform } from '../../platform/platform';

const DEVICE_ID = 'DEVICE_ID';

/** Names this phone to the dispatch server, at login and in remote logs. */
@Injectable({ providedIn: 'root' })
export class DeviceIdService {
  private readonly platform = inject(Platform);
  private readonly appInfo = inject(AppInfo);
  private readonly storage = inject(KeyValueStorage);
  private deviceId?: Promise<string>;

  /** The phone's own id or, where it has none, one that is made at the first start and kept. */
  getDeviceID(): Promise<string> {
    // Asked for once: two callers at a first start would otherwise each make an id.
    this.deviceId ??= this.findDeviceId().catch((error: unknown) => {
      this.deviceId = undefined;
      throw error;
    });
    return this.deviceId;
  }

  private async findDeviceId(): Promise<string> {
    await this.platform.ready();
    const ownId = this.platform.isDevice ? await this.appInfo.deviceId().catch(() => '') : '';
    return ownId || (await this.storedId());
  }

  private async storedId(): Promise<string> {
    const stored = await this.storage.get(DEVICE_ID);
    if (typeof stored === 'string' && stored) {
      return stored;
    }
    const created = crypto.randomUUID();
    await this.storage.set(DEVICE_ID, created);
    return created;
  }
}
