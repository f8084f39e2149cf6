import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { AndroidPermissions } from '../../platform/android-permissions';
import { AppInfo } from '../../platform/app-info';
import { Platform } from '../../platform/platform';
import { firstValue } from '../../ui/streams';
import { NotificationService } from './notification.service';

const readAudio = 'android.permission.READ_MEDIA_AUDIO';

/** From Android 13 on the app may play sound files only if the driver agrees. */
@Injectable({ providedIn: 'root' })
export class MediaPermissionService {
  private readonly platform = inject(Platform);
  private readonly appInfo = inject(AppInfo);
  private readonly permissions = inject(AndroidPermissions);
  private readonly notifications = inject(NotificationService);

  onReady(): void {
    if (this.platform.isAndroid) {
      void this.askForPermission();
    }
  }

  private async askForPermission(): Promise<void> {
    // One question at a time.
    await firstValue(this.notifications.hasAskedForPermissions.pipe(filter(Boolean)));
    if ((await this.appInfo.systemVersion()) >= 13 && !(await this.permissions.areGranted(readAudio))) {
      await this.permissions.request(readAudio);
    }
  }
}
