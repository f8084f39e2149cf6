import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { NotificationChannel } from '../app/alerts/notification-channel';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { LocalNotices } from '../platform/local-notices';

const text = 'jobNavigation.jobUpdateAlert.message';

/** Tells the driver that the control centre has changed the job. */
@Injectable({ providedIn: 'root' })
export class JobUpdateToastController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly notices = inject(LocalNotices);
  private readonly background = inject(AppBackgroundCoreService);
  private readonly translate = inject(TranslateService);

  async present(): Promise<void> {
    await this.alerts.toast({
      message: text,
      duration: 10_000,
      hasCloseButton: true,
      cssClass: 'job-update-toast',
    });
    void this.sounds.play('jobUpdateSound');
  }

  /** The phone tells whoever looks at another app. */
  async notifyInBackground(): Promise<void> {
    if (this.background.inBackground.value) {
      await this.notices.show({
        id: NotificationChannel.JOB.nextId(),
        text: this.translate.instant(text) as string,
        channel: NotificationChannel.JOB.name,
        sound: true,
      });
    }
  }
}
