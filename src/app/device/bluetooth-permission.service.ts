import { inject, Injectable } from '@angular/core';

import { AndroidPermissions } from '../../platform/android-permissions';
import { AppInfo } from '../../platform/app-info';
import { Platform } from '../../platform/platform';

const permissions = ['android.permission.BLUETOOTH_SCAN', 'android.permission.BLUETOOTH_CONNECT'];

/** The in-car meter box and the card terminal are reached over Bluetooth. */
@Injectable({ providedIn: 'root' })
export class BluetoothPermissionService {
  private readonly platform = inject(Platform);
  private readonly appInfo = inject(AppInfo);
  private readonly permissions = inject(AndroidPermissions);

  /** Whether the app may use them, after asking the driver where the phone wants that. */
  async hasRequiredPermissions(): Promise<boolean> {
    await this.platform.ready();
    return (
      !this.platform.isAndroid ||
      (await this.appInfo.systemVersion()) < 12 ||
      (await this.permissions.areGranted(...permissions)) ||
      (await this.permissions.request(...permissions))
    );
  }
}
