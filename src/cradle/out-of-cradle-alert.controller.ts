import { inject, Injectable } from '@angular/core';
import { filter, first, firstValueFrom, interval, map, of, timeout, timer } from 'rxjs';

import { AlertPresenterService, OpenAlert } from '../app/alerts/alert-presenter.service';
import { AlertText, AlertTexts } from '../app/alerts/alert-texts.service';
import { NotificationChannel } from '../app/alerts/notification-channel';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { SteadyClock } from '../app/device/steady-clock';
import { LocalNotices } from '../platform/local-notices';

/** How long the driver has to answer, and how long the call sounds, in milliseconds. */
const patience = 30_000;
const callLength = 2000;

/** What the driver says, or nothing when a job offer came first. */
export type OutOfCradleAnswer = 'leaving' | 'streetHire' | 'noAnswer' | undefined;

/** Calls a driver whose phone is out of its cradle. */
@Injectable({ providedIn: 'root' })
export class OutOfCradleAlertController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly texts = inject(AlertTexts);
  private readonly notices = inject(LocalNotices);
  private readonly sounds = inject(AlertSoundService);
  private readonly clock = inject(SteadyClock);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private warning?: OpenAlert;

  /** Asks what the driver is doing. The time runs also while another app is on the screen. */
  async ask(): Promise<OutOfCradleAnswer> {
    const end = this.clock.now() + patience;
    this.call();
    if (!(await this.isSeenWithin(patience))) {
      return 'noAnswer';
    }
    const header = (): AlertText => ({
      text: `${this.texts.plain('outOfCradle.leaveVehicle')} ${Math.ceil((end - this.clock.now()) / 1000)}s`,
    });
    const alert = await this.alerts.show({
      header: header(),
      message: 'outOfCradle.warning',
      buttons: [
        { text: 'outOfCradle.buttons.onStreethire', role: 'streetHire' },
        { text: 'outOfCradle.buttons.onBreak', role: 'leaving' },
      ],
      mustAnswer: true,
      closesOnJobOffer: true,
    });
    const countdown = interval(1000).subscribe(() => {
      if (this.clock.now() < end) {
        alert.setHeader(header());
      } else {
        void alert.close('noAnswer');
      }
    });
    const { role } = await alert.closed;
    countdown.unsubscribe();
    return role === 'leaving' || role === 'streetHire' || role === 'noAnswer' ? role : undefined;
  }

  /** Says what happens if the phone stays out of its cradle. */
  async warn(): Promise<void> {
    this.call();
    if (this.inBackground.value) {
      await this.notify('ERROR', 'outOfCradle.bookOffWarning');
      return;
    }
    this.warning = await this.alerts.show({
      header: 'outOfCradle.heading',
      message: 'outOfCradle.bookOffWarning',
      closesOnJobOffer: true,
    });
  }

  /** It has happened. */
  closeWarning(): void {
    void this.warning?.close();
    this.warning = undefined;
  }

  async notify(channel: keyof typeof NotificationChannel, text: string): Promise<void> {
    await this.notices.show({
      id: NotificationChannel[channel].nextId(),
      text: this.texts.plain(text),
      channel: NotificationChannel[channel].name,
      sound: true,
    });
  }

  private call(): void {
    void this.sounds.play('broadcastAlertSound');
    timer(callLength).subscribe(() => void this.sounds.stop('broadcastAlertSound'));
  }

  private isSeenWithin(ms: number): Promise<boolean> {
    return firstValueFrom(
      this.inBackground.pipe(
        filter((isInBackground) => !isInBackground),
        first(),
        map(() => true),
        timeout({ first: ms, with: () => of(false) }),
      ),
    );
  }
}
