import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  defer,
  filter,
  finalize,
  ignoreElements,
  merge,
  Observable,
  skip,
  switchMap,
  takeUntil,
  tap,
} from 'rxjs';

import { AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { NoticePresenterService } from '../../app/alerts/notice-presenter.service';
import { AlertSoundService } from '../../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../../app/device/app-background-core.service';
import { NotificationChannel } from '../../app/device/notification-channel';
import { NotificationService } from '../../app/device/notification.service';
import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { LocalNotices } from '../../platform/local-notices';
import { firstValue } from '../../ui/streams';
import type { ActiveJob } from '../model/active-job';
import { OfferType } from '../model/job-record';
import { StopAddressService } from '../stop-address.service';
import { BackgroundNotificationService } from './background-notification.service';
import { offerTexts } from './offer-texts';

/** Tells of offers by the phone's notices, to a driver who looks at another app. */
@Injectable({ providedIn: 'root' })
export class JobOfferNotificationService {
  private readonly background = inject(BackgroundNotificationService);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly notices = inject(LocalNotices);
  private readonly presenter = inject(NoticePresenterService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly push = inject(NotificationService);
  private readonly sounds = inject(AlertSoundService);
  private readonly addresses = inject(StopAddressService);
  private readonly appState = inject(AppStateService);
  private readonly driverConfig = this.appState.driverConfig;
  private readonly jobHandover = inject(DeviceStoreService).jobHandover;
  private readonly translate = inject(TranslateService);

  /** The offers that call the driver now. They share one sound. */
  private calls = 0;

  /**
   * Calls the driver until it is unsubscribed from: by sound and, whenever the app is in the background, by notices. When
   * the job changes, it does so at once.
   */
  scheduleJobOffer(job: Observable<ActiveJob>, type: OfferType): Observable<never> {
    const id = NotificationChannel.JOB.nextId();
    const notices = job.pipe(
      switchMap((newest, index) => this.offerNotice(newest, type, index > 0)),
      switchMap((notice) => this.background.schedule({ ...notice, id, repeatMillis: 8000 })),
    );
    const changes = job.pipe(
      skip(1),
      filter(() => !this.inBackground.value),
      tap(() => void this.sounds.play('jobUpdateSound')),
      ignoreElements(),
    );
    return defer(() => {
      this.calls++;
      void this.sounds.play('jobOfferAlertSound');
      return merge(this.background.whileInBackground(notices), changes);
    }).pipe(
      finalize(() => {
        this.calls--;
        // Another offer may still be open.
        if (this.calls === 0) {
          void this.sounds.stop('jobOfferAlertSound');
        }
      }),
    );
  }

  /** Asks the driver back, who has a job now; ends when the app is on the screen, or with the job or the shift. */
  scheduleAutoAccept(type: OfferType): Observable<never> {
    const id = NotificationChannel.JOB.nextId();
    const isBack = this.inBackground.pipe(filter((isInBackground) => !isInBackground));
    const isSignedOff = this.appState.isSignedOn.pipe(filter((isSignedOn) => !isSignedOn));
    return this.background
      .schedule({
        id,
        text: this.text(offerTexts[type].autoAccepted),
        sound: 'jobOfferAlertSound',
        repeatMillis: 30_000,
      })
      .pipe(
        takeUntil(merge(isBack, isSignedOff, this.jobHandover)),
        finalize(() => void this.notices.remove(id)),
      );
  }

  /** Says nothing to a driver who has seen it happen. */
  scheduleJobOfferExpired(type: OfferType): void {
    this.presenter.present('JOB', offerTexts[type].expired);
  }

  /** The control centre has taken the offer back, for a reason that it gives. */
  tellOfWithdrawal(reason: string): void {
    const header = 'components.jobOffer.withdrawn';
    const message = { text: reason };
    if (!this.presenter.present('JOB', message, header)) {
      void this.alerts.toast({
        header,
        message,
        duration: 10_000,
        hasCloseButton: true,
        position: 'bottom',
      });
    }
  }

  /** Says as much of the job as the fleet shows in offers. */
  async createJobOfferNotificationText(
    job: ActiveJob,
    type: OfferType,
  ): Promise<{ title: string; text: string }> {
    const config = this.driverConfig.value?.jobConfig;
    const [first, last] = [job.stops?.at(0), job.stops?.at(-1)];
    const lines: string[] = [];
    if (config?.showPickupTime && job.displayTime) {
      lines.push(this.text('components.jobOffer.notification.offer.time', { time: job.displayTime }));
    }
    if (config?.showPickup && first) {
      const address = await firstValue(this.addresses.genStopAddress(first));
      lines.push(this.text('components.jobOffer.notification.offer.pickup', { address }));
    }
    if (config?.showDest && last) {
      const address = await firstValue(this.addresses.genStopAddress(last));
      lines.push(this.text('components.jobOffer.notification.offer.dropoff', { address }));
    }
    return { title: this.text(offerTexts[type].notice, { jobId: job.id }), text: lines.join('\n') };
  }

  private async offerNotice(job: ActiveJob, type: OfferType, isChanged: boolean) {
    const isChiming = !!this.driverConfig.value?.jobConfig.playJobOfferChime;
    // The server's push for this offer comes with a sound of its own.
    const skipsFirst = !isChanged && !!job.isPushEnabled && (await this.push.checkPermission());
    if (skipsFirst) {
      void this.sounds.stop('jobOfferAlertSound');
    }
    return {
      ...(await this.createJobOfferNotificationText(job, type)),
      sound: isChiming ? ('jobOfferAlertRepeatedSound' as const) : ('jobOfferAlertSound' as const),
      skipsFirst,
    };
  }

  private text(key: string, params?: object): string {
    return this.translate.instant(key, params) as string;
  }
}
