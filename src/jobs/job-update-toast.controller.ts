import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { NoticePresenterService } from '../app/alerts/notice-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { DeviceStoreService } from '../app/state/device-store.service';

const text = 'jobNavigation.jobUpdateAlert.message';

/** Tells the driver that the control centre has changed the job. */
@Injectable({ providedIn: 'root' })
export class JobUpdateToastController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly notices = inject(NoticePresenterService);
  private readonly activeJob = inject(DeviceStoreService).activeJob;

  /** Until the next update, or the end of the job. */
  async present(): Promise<void> {
    const updated = this.activeJob.value;
    await this.alerts.toast({
      message: text,
      duration: 10_000,
      hasCloseButton: true,
      position: 'bottom',
      until: this.activeJob.pipe(filter((job) => job?.revision !== updated?.revision)),
      cssClass: 'job-update-toast',
    });
    void this.sounds.play('jobUpdateSound');
  }

  /** The phone tells whoever looks at another app. */
  notifyInBackground(): void {
    this.notices.present('JOB', text);
  }
}
