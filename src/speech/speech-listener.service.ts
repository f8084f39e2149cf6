import { inject, Injectable } from '@angular/core';
import { debounceTime, delay, first, ignoreElements, merge, Observable, switchMap, tap, timer } from 'rxjs';

import { Platform } from '../platform/platform';
import { SpeechInput } from '../platform/speech-input';
import { SystemSounds } from '../platform/system-sounds';

/** The phone takes this long to open or close the microphone, in milliseconds. */
const microphoneDelay = 300;

/** Hears one text of the driver. */
@Injectable({ providedIn: 'root' })
export class SpeechListenerService {
  private readonly isIos = inject(Platform).isIos;
  private readonly input = inject(SpeechInput);
  private readonly sounds = inject(SystemSounds);

  /**
   * Gives the text when the driver has finished it: Android knows when, an iPhone leaves it to the app to wait for
   * `silence` milliseconds. Fails when nothing was heard.
   */
  hear(prompt: string, silence: number, onHeardSoFar: (text: string) => void): Observable<string> {
    const words = this.input.listen(prompt).pipe(tap(onHeardSoFar));
    if (!this.isIos) {
      return words.pipe(first(Boolean));
    }
    const start = timer(microphoneDelay).pipe(
      tap(() => void this.sounds.play('listening')),
      ignoreElements(),
    );
    const text = words.pipe(
      debounceTime(silence),
      switchMap(async (heard) => {
        await this.sounds.play('heard');
        return heard;
      }),
      delay(microphoneDelay),
      first(),
    );
    return merge(text, start).pipe(first());
  }
}
