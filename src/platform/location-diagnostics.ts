import { inject, Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Device } from '@capacitor/device';

import { Platform } from './platform';

interface LocationDiagnosticsPlugin {
  /** What the driver has allowed, by the phone's own name for it. */
  getLocationAuthorizationStatus(): Promise<{ readonly status: string }>;
  getLocationAccuracyAuthorization(): Promise<{ readonly accuracy: 'FULL' | 'REDUCED' }>;
}

const plugin = registerPlugin<LocationDiagnosticsPlugin>('LocationDiagnosticsPlugin');

/** When and how exactly the driver lets the app know where the phone is. */
@Injectable({ providedIn: 'root' })
export class LocationDiagnostics {
  private readonly platform = inject(Platform);

  /** What the phone calls it when the app may know the position at all times. */
  readonly grantedState = this.platform.isIos ? 'authorized' : 'GRANTED';

  /** The phone's name for what the driver has allowed; a phone that cannot tell counts as refused. */
  async permissionState(): Promise<string> {
    await this.platform.ready();
    const { status } = await plugin.getLocationAuthorizationStatus().catch(() => ({ status: 'DENIED_ONCE' }));
    if (this.platform.isAndroid && status === 'GRANTED_WHEN_IN_USE') {
      const version = await this.systemVersion();
      // These know no other permission, and it holds in the background too.
      return version >= 6 && version <= 9 ? this.grantedState : status;
    }
    return status;
  }

  /** Whether the app gets exact positions. Only Android 12 and later let the driver choose. */
  async isAccuracyFull(): Promise<boolean> {
    await this.platform.ready();
    if (!this.platform.isAndroid || (await this.systemVersion()) < 12) {
      return true;
    }
    return plugin.getLocationAccuracyAuthorization().then(
      ({ accuracy }) => accuracy === 'FULL',
      () => false,
    );
  }

  /** The version of the phone's system, such as 12 or 8.1. */
  async systemVersion(): Promise<number> {
    return parseFloat((await Device.getInfo()).osVersion);
  }
}
