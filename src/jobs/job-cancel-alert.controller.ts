import { inject, Injectable } from '@angular/core';
import { EMPTY, filter, finalize, first, merge, Observable, skip, switchMap, tap, timer } from 'rxjs';

import { AlertPresenterService, OpenAlert } from '../app/alerts/alert-presenter.service';
import { AlertText, AlertTexts } from '../app/alerts/alert-texts.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { NotificationChannel } from '../app/device/notification-channel';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LocalNotices } from '../platform/local-notices';
import { Platform } from '../platform/platform';
import { firstValue } from '../ui/streams';
import { JobCancellation } from './messages/job-change';

const repeatMs = 30_000;

/** Tells the driver, who may be looking at another app, that the job or one of its journeys is over. */
@Injectable({ providedIn: 'root' })
export class JobCancelAlertController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly notices = inject(LocalNotices);
  private readonly background = inject(AppBackgroundCoreService);
  private readonly platform = inject(Platform);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly texts = inject(AlertTexts);

  /** Resolves when the driver can see the alert, and calls until it is read. An offer comes before either. */
  async present({ jobId, reason, isAForceComplete }: JobCancellation): Promise<void> {
    const { hasOffer } = this.appState;
    const { inBackground } = this.background;
    const texts = `jobNavigation.${isAForceComplete ? 'jobComplete' : 'jobCancel'}Alert`;
    let header: AlertText = `${texts}Title`;
    let alert: OpenAlert | null = null;
    // One journey may go and the job go on with the others, or the driver have the next job before this is read.
    const otherJob = this.deviceStore.activeJob.pipe(first((job) => job !== null)).subscribe(() => {
      header = { key: `${texts}OtherTitle`, params: { jobId } };
      alert?.setHeader(header);
    });
    const call = hasOffer
      .pipe(switchMap((isOpen) => (isOpen ? EMPTY : this.callDriver(() => header, reason))))
      .subscribe();

    await firstValue(inBackground.pipe(filter((isInBackground) => !isInBackground)));
    const firstHeader = header;
    alert = await this.alerts.show({ header, message: { text: reason }, mustAnswer: true });
    if (header !== firstHeader) {
      // It has waited for an offer, which the driver has accepted.
      alert.setHeader(header);
    }
    void alert.closed.then(() => {
      otherJob.unsubscribe();
      call.unsubscribe();
    });
  }

  /** Sounds again and again; in the background with a notice, which each time takes the place of the last. */
  private callDriver(title: () => AlertText, text: string): Observable<unknown> {
    if (!this.platform.isDevice) {
      return EMPTY;
    }
    const id = NotificationChannel.JOB.nextId();
    const { inBackground } = this.background;
    return merge(timer(0, repeatMs), inBackground.pipe(skip(1))).pipe(
      tap(() => {
        void this.sounds.play('jobCancelSound');
        if (inBackground.value) {
          const sound = this.sounds.getPath('jobCancelSound');
          void this.notices.show({
            id,
            title: this.texts.plain(title()),
            text,
            channel: NotificationChannel.JOB.name,
            sound,
          });
        }
      }),
      finalize(() => {
        void this.sounds.stop('jobCancelSound');
        void this.notices.remove(id);
      }),
    );
  }
}
