import { inject, Injectable, InjectionToken } from '@angular/core';
import { registerPlugin } from '@capacitor/core';

import { AppInfo } from './app-info';
import { Platform } from './platform';
import { positionPermissionWithout } from './position-permission';

export interface LocationDiagnosticsPlugin {
  /** What the driver has allowed, by the phone's own name for it. */
  getLocationAuthorizationStatus(): Promise<{ readonly status: string }>;
  getLocationAccuracyAuthorization(): Promise<{ readonly accuracy: 'FULL' | 'REDUCED' }>;
}

export const LOCATION_DIAGNOSTICS_PLUGIN = new InjectionToken('LocationDiagnosticsPlugin', {
  providedIn: 'root',
  factory: () => registerPlugin<LocationDiagnosticsPlugin>('LocationDiagnosticsPlugin'),
});

/** When and how exactly the driver lets the app know where the phone is. */
@Injectable({ providedIn: 'root' })
export class LocationDiagnostics {
  private readonly platform = inject(Platform);
  private readonly appInfo = inject(AppInfo);
  private readonly plugin = inject(LOCATION_DIAGNOSTICS_PLUGIN);

  /** What the phone calls it when the app may know the position at all times. */
  readonly grantedState = this.platform.isIos ? 'authorized' : 'GRANTED';

  /** The phone's name for what the driver has allowed; a phone that cannot tell counts as refused. */
  async permissionState(): Promise<string> {
    await this.platform.ready();
    const { status } = await this.plugin.getLocationAuthorizationStatus().catch(async (error: unknown) => ({
      status: (await positionPermissionWithout(error)) ? this.grantedState : 'DENIED_ONCE',
    }));
    if (this.platform.isAndroid && status === 'GRANTED_WHEN_IN_USE') {
      const version = await this.appInfo.systemVersion();
      // These know no other permission, and it holds in the background too.
      return version >= 6 && version <= 9 ? this.grantedState : status;
    }
    return status;
  }

  /** Whether the app gets exact positions. Only Android 12 and later let the driver choose. */
  async isAccuracyFull(): Promise<boolean> {
    await this.platform.ready();
    if (!this.platform.isAndroid || (await this.appInfo.systemVersion()) < 12) {
      return true;
    }
    return this.plugin.getLocationAccuracyAuthorization().then(
      ({ accuracy }) => accuracy === 'FULL',
      (error: unknown) => positionPermissionWithout(error),
    );
  }
}
