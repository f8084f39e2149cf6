import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { filter } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { NotificationChannel } from '../app/device/notification-channel';
import { DeviceStoreService } from '../app/state/device-store.service';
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
  private readonly activeJob = inject(DeviceStoreService).activeJob;

  /** Until the next update, or the end of the job. */
  async present(): Promise<void> {
    const updated = this.activeJob.value;
    await this.alerts.toast({
      message: text,
      duration: 10_000,
      hasCloseButton: true,
      position: 'bottom',
      until: this.activeJob.pipe(
        filter((job) => job?.id !== updated?.id || job?.generationId !== updated?.generationId),
      ),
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
