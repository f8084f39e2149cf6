import { inject, Injectable } from '@angular/core';
import { SpeechRecognition } from '@capacitor-community/speech-recognition';
import { defer, filter, finalize, ignoreElements, map, merge, Observable, takeUntil } from 'rxjs';

import { Platform } from './platform';
import { pluginEvents } from './plugin-events';

/** Understands what the driver says. A browser does not. */
@Injectable({ providedIn: 'root' })
export class SpeechInput {
  private readonly platform = inject(Platform);

  async isAvailable(): Promise<boolean> {
    return this.platform.isDevice && (await SpeechRecognition.available()).available;
  }

  /** Asks the driver where the phone does not know yet. */
  async isAllowed(): Promise<boolean> {
    const { speechRecognition } = await SpeechRecognition.checkPermissions();
    return (
      speechRecognition === 'granted' ||
      (await SpeechRecognition.requestPermissions()).speechRecognition === 'granted'
    );
  }

  /**
   * What has been heard, and ends when nobody listens any more. Android gives it once, from a window of its own with
   * the prompt in it; an iPhone gives all of it again with every word, for as long as the driver speaks.
   */
  listen(prompt: string): Observable<string> {
    const options = { language: navigator.language, maxResults: 1 };
    if (!this.platform.isIos) {
      return defer(() =>
        SpeechRecognition.start({ ...options, popup: true, partialResults: false, prompt }),
      ).pipe(map(({ matches }) => matches?.[0] ?? ''));
    }
    const words = pluginEvents<{ matches: string[] }>((report) =>
      SpeechRecognition.addListener('partialResults', report),
    );
    const stops = pluginEvents<{ status: string }>((report) =>
      SpeechRecognition.addListener('listeningState', report),
    ).pipe(filter(({ status }) => status === 'stopped'));
    const start = defer(() => SpeechRecognition.start({ ...options, popup: false, partialResults: true }));
    return merge(words.pipe(map(({ matches }) => matches[0])), start.pipe(ignoreElements())).pipe(
      takeUntil(stops),
      finalize(() => void this.stop()),
    );
  }

  private async stop(): Promise<void> {
    await SpeechRecognition.stop().catch(() => undefined);
  }
}
