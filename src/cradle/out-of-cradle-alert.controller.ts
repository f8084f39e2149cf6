import { inject, Injectable } from '@angular/core';
import { defer, filter, interval, map, merge, Observable, startWith, take, takeUntil, timer } from 'rxjs';

import { AlertPresenterService, OpenAlert } from '../app/alerts/alert-presenter.service';
import { AlertText, AlertTexts } from '../app/alerts/alert-texts.service';
import { NoticePresenterService } from '../app/alerts/notice-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { SteadyClock } from '../app/device/steady-clock';
import { firstValue } from '../ui/streams';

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
  private readonly notices = inject(NoticePresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly clock = inject(SteadyClock);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private warning?: OpenAlert;

  /** Asks what the driver is doing. The time runs whether the driver sees the question or not. */
  ask(): Promise<OutOfCradleAnswer> {
    const end = this.clock.now() + patience;
    // A phone that sleeps holds timers up.
    const silence = interval(1000).pipe(
      startWith(0),
      filter(() => this.clock.now() >= end),
      take(1),
      map(() => 'noAnswer' as const),
    );
    this.call();
    return firstValue(
      merge(
        silence,
        defer(() => this.answerBefore(end, silence)),
      ),
    );
  }

  private async answerBefore(end: number, silence: Observable<unknown>): Promise<OutOfCradleAnswer> {
    const isBack = this.inBackground.pipe(filter((isInBackground) => !isInBackground));
    if (await firstValue(merge(isBack, silence))) {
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
      until: silence,
    });
    const countdown = interval(1000)
      .pipe(takeUntil(silence))
      .subscribe(() => alert.setHeader(header()));
    const { role } = await alert.closed;
    countdown.unsubscribe();
    return role === 'leaving' || role === 'streetHire' ? role : undefined;
  }

  /** Says what happens if the phone stays out of its cradle. */
  async warn(): Promise<void> {
    this.call();
    if (!this.notices.present('ERROR', 'outOfCradle.bookOffWarning')) {
      this.warning = await this.alerts.show({
        header: 'outOfCradle.heading',
        message: 'outOfCradle.bookOffWarning',
        closesOnJobOffer: true,
      });
    }
  }

  /** It has happened. */
  closeWarning(): void {
    void this.warning?.close();
    this.warning = undefined;
  }

  private call(): void {
    void this.sounds.play('broadcastAlertSound');
    timer(callLength).subscribe(() => void this.sounds.stop('broadcastAlertSound'));
  }
}
