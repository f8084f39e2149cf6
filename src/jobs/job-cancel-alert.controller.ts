import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { filter, finalize, firstValueFrom, merge, Observable, skip, Subscription, tap, timer } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { NotificationChannel } from '../app/alerts/notification-channel';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { LocalNotices } from '../platform/local-notices';
import { Platform } from '../platform/platform';
import { JobCancellation } from './messages/job-change';

const repeatMs = 30_000;

/** Tells the driver that there is no job any more, who may be driving to it by another app. */
@Injectable({ providedIn: 'root' })
export class JobCancelAlertController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly notices = inject(LocalNotices);
  private readonly background = inject(AppBackgroundCoreService);
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);

  /** Resolves when the driver can see the alert, and calls the driver back to the app until then. */
  async present({ reason, isAForceComplete }: JobCancellation): Promise<void> {
    const header = isAForceComplete
      ? 'jobNavigation.jobCompleteAlertTitle'
      : 'jobNavigation.jobCancelAlertTitle';
    const call = this.platform.isDevice
      ? this.callDriver(this.translate.instant(header) as string, reason).subscribe()
      : Subscription.EMPTY;
    await firstValueFrom(this.background.inBackground.pipe(filter((isInBackground) => !isInBackground)));
    const alert = await this.alerts.show({ header, message: { text: reason } });
    void alert.closed.then(() => call.unsubscribe());
  }

  /** Sounds again and again; in the background with a notice, which each time takes the place of the last. */
  private callDriver(title: string, text: string): Observable<unknown> {
    const id = NotificationChannel.JOB.nextId();
    const { inBackground } = this.background;
    return merge(timer(0, repeatMs), inBackground.pipe(skip(1))).pipe(
      tap(() => {
        void this.sounds.play('jobCancelSound');
        if (inBackground.value) {
          const sound = this.sounds.getPath('jobCancelSound');
          void this.notices.show({ id, title, text, channel: NotificationChannel.JOB.name, sound });
        }
      }),
      finalize(() => {
        void this.sounds.stop('jobCancelSound');
        void this.notices.remove(id);
      }),
    );
  }
}
