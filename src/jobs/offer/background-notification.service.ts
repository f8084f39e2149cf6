import { inject, Injectable } from '@angular/core';
import { EMPTY, finalize, ignoreElements, Observable, switchMap, tap, timer } from 'rxjs';

import { AlertSoundKey, AlertSoundService } from '../../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../../app/device/app-background-core.service';
import { NotificationChannel } from '../../app/device/notification-channel';
import { LocalNotices } from '../../platform/local-notices';

export interface RepeatingNotificationOptions {
  /** The same for every repeat, so that each takes the place of the last. */
  readonly id: number;
  readonly title?: string;
  readonly text: string;
  /** Plays with each repeat. */
  readonly sound: AlertSoundKey;
  readonly repeatMillis: number;
  /** The driver hears of it in another way, and gets the first notice only after one period. */
  readonly skipsFirst?: boolean;
}

/** Calls a driver who looks at another app, again and again. */
@Injectable({ providedIn: 'root' })
export class BackgroundNotificationService {
  private readonly notices = inject(LocalNotices);
  private readonly sounds = inject(AlertSoundService);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;

  /** Runs the source anew each time that the driver leaves the app, until the driver is back. */
  whileInBackground<T>(source: Observable<T>): Observable<T> {
    return this.inBackground.pipe(switchMap((isInBackground) => (isInBackground ? source : EMPTY)));
  }

  /** Goes on until it is unsubscribed from. The last notice stays. */
  schedule({ sound, repeatMillis, skipsFirst, ...notice }: RepeatingNotificationOptions): Observable<never> {
    return timer(skipsFirst ? repeatMillis : 0, repeatMillis).pipe(
      tap(() => {
        void this.sounds.play(sound);
        void this.notices.show({
          ...notice,
          channel: NotificationChannel.JOB.name,
          sound: this.sounds.getPath(sound),
        });
      }),
      ignoreElements(),
      finalize(() => void this.sounds.stop(sound)),
    );
  }
}
