import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FLEET_NAME } from '../backoffice/driver-management-result';
import { AndroidPermissions } from '../platform/android-permissions';
import { AppInfo } from '../platform/app-info';
import { LocationDiagnostics } from '../platform/location-diagnostics';

const foreground = ['android.permission.ACCESS_FINE_LOCATION', 'android.permission.ACCESS_COARSE_LOCATION'];
const background = 'android.permission.ACCESS_BACKGROUND_LOCATION';

/** On Android, tells the driver what the app does with the position before the phone asks for the permission. */
@Injectable({ providedIn: 'root' })
export class LocationDisclosureService {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly permissions = inject(AndroidPermissions);
  private readonly diagnostics = inject(LocationDiagnostics);
  private readonly appInfo = inject(AppInfo);
  private readonly alerts = inject(AlertPresenterService);
  private readonly fleetName = inject(FLEET_NAME);

  /** Nobody is asked twice for access at all times; a driver who refuses any access is asked at the next start. */
  async guideDriver(): Promise<void> {
    if (!(await this.permissions.areGranted(...foreground))) {
      await this.discloseForeground();
      if (!(await this.permissions.request(...foreground))) {
        return;
      }
    }
    if (this.deviceStore.hasShownBGLocPopup.value) {
      return;
    }
    if ((await this.permissions.areGranted(background)) && (await this.diagnostics.isAccuracyFull())) {
      this.finish();
      return;
    }
    const { role } = await this.alerts.ask({
      header: 'locationPermissions.updateLocationSettings',
      message: 'locationPermissions.backgroundDisclosure',
      buttons: [{ text: 'locationPermissions.updateSettings', role: 'confirm' }],
    });
    if (role === 'confirm' || role === 'backdrop') {
      this.finish();
    }
    if (role === 'confirm') {
      await this.permissions.request(background);
    }
  }

  /**
   * Nothing is left to tell or to ask for, and whoever needs the position can start. So it is too when the driver has
   * allowed everything in the phone's settings.
   */
  finish(): void {
    if (!this.deviceStore.hasShownBGLocPopup.value) {
      this.deviceStore.setHasShownBGLocPopup(true);
    }
  }

  private async discloseForeground(): Promise<void> {
    const canChooseAccuracy = (await this.appInfo.systemVersion()) >= 12;
    const key = canChooseAccuracy
      ? 'locationPermissions.api31PlusForegroundDisclosure'
      : 'locationPermissions.foregroundDisclosure';
    await this.alerts.ask({
      header: 'locationPermissions.pdHeader',
      message: { key, params: { fleetName: this.fleetName } },
      buttons: [{ text: 'common.ok', role: 'confirm' }],
    });
  }
}
