import { Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';

import { positionPermissionWithout } from './position-permission';

interface AndroidPermissionsPlugin {
  check(options: { readonly permissions: readonly string[] }): Promise<{ readonly isGranted: boolean }>;
  /** Asks the driver for those that the app doesn't hold yet. */
  request(options: { readonly permissions: readonly string[] }): Promise<{ readonly isGranted: boolean }>;
}

const plugin = registerPlugin<AndroidPermissionsPlugin>('AndroidPermissionsPlugin');

/** What Android lets the app do, by its own names, such as "android.permission.ACCESS_FINE_LOCATION". */
@Injectable({ providedIn: 'root' })
export class AndroidPermissions {
  /** Whether the app holds all of them; a phone that cannot tell says no. */
  async areGranted(...permissions: string[]): Promise<boolean> {
    return plugin.check({ permissions }).then(
      ({ isGranted }) => isGranted,
      (error: unknown) => isForPosition(permissions) && positionPermissionWithout(error),
    );
  }

  /** Asks the driver where needed, in one question, and tells whether the app holds all of them then. */
  async request(...permissions: string[]): Promise<boolean> {
    return plugin.request({ permissions }).then(
      ({ isGranted }) => isGranted,
      (error: unknown) => isForPosition(permissions) && positionPermissionWithout(error, true),
    );
  }
}

function isForPosition(permissions: readonly string[]): boolean {
  return permissions.every((permission) => permission.endsWith('_LOCATION'));
}
