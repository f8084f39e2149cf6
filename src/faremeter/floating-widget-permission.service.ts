import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FareMeterWidget } from '../platform/fare-meter-widget';
import { Platform } from '../platform/platform';
import { firstValue } from '../ui/streams';

/** From this one on its setting shows a list of apps, and the driver has to find this one. */
const firstVersionWithList = 30;

/** Tells the driver once why the app wants to draw over others, and leads to the phone's setting for it. */
@Injectable({ providedIn: 'root' })
export class FloatingWidgetPermissionService {
  private readonly platform = inject(Platform);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly widget = inject(FareMeterWidget);
  private readonly alerts = inject(AlertPresenterService);

  onReady(): void {
    if (this.platform.isAndroid) {
      void this.checkFloatingWidgetPermissionStatus();
    }
  }

  private async checkFloatingWidgetPermissionStatus(): Promise<void> {
    // One question at a time, and the position comes first.
    await firstValue(this.deviceStore.hasShownBGLocPopup.pipe(filter(Boolean)));
    if (!this.deviceStore.hasShownDrawOverAppsPopup.value && !(await this.widget.hasPermission())) {
      await this.showFloatingWidgetProminentDisclosure();
    }
  }

  private async showFloatingWidgetProminentDisclosure(): Promise<void> {
    const version = await this.widget.androidOSVersion();
    if (version < FareMeterWidget.firstVersion) {
      return;
    }
    const { role } = await this.alerts.ask({
      header: 'drawOverOtherAppsPermission.updateDrawOverOthersAppsSettings',
      message:
        version < firstVersionWithList
          ? 'drawOverOtherAppsPermission.disclosureDescription'
          : 'drawOverOtherAppsPermission.disclosureDescriptionApi30',
      buttons: [{ text: 'drawOverOtherAppsPermission.updateSettings', role: 'confirm' }],
    });
    if (role === 'confirm' || role === 'backdrop') {
      this.deviceStore.setHasShownDrawOverAppsPopup(true);
    }
    if (role === 'confirm') {
      await this.widget.requestPermission();
    }
  }
}
