import { inject, Injectable } from '@angular/core';
import {
  catchError,
  concatMap,
  defer,
  Observable,
  of,
  race,
  startWith,
  Subject,
  switchMap,
  tap,
  timeout,
  timer,
} from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LoggingService } from '../logging/logging.service';
import { Platform } from '../platform/platform';
import { SpeechOutput } from '../platform/speech-output';
import { firstValue } from '../ui/streams';

/** Between two texts, in milliseconds. */
const pause = 700;
/** What an end that is never reported may cost: more than the slowest voice takes for that much text, in milliseconds. */
const patience = (text: string) => 5000 + 250 * text.length;

export class TextEmptyError extends Error {
  override readonly name = 'TextEmptyError';
}

interface Request {
  readonly text: string;
  readonly spoken: Subject<void>;
}

/** The app's one voice: whatever is to be heard goes through here, so that no two texts are spoken at once. */
@Injectable({ providedIn: 'root' })
export class TextToSpeechService {
  private readonly logger = inject(LoggingService).getLogger('TextToSpeechService');
  private readonly preferences = inject(DeviceStoreService).devicePreferences;
  private readonly config = inject(AppStateService).driverConfig;
  private readonly output = inject(SpeechOutput);
  private readonly rate = inject(Platform).isIos ? 1.5 : 0.85;

  private readonly requests = new Subject<Request>();
  private readonly clears = new Subject<void>();

  constructor() {
    this.clears
      .pipe(
        startWith(undefined),
        switchMap(() => this.requests.pipe(concatMap((request) => this.speak(request)))),
      )
      .subscribe();
  }

  /** The driver wants to hear messages. Whoever has one asks this; `speakText` says whatever it is given. */
  get shouldSpeakText(): boolean {
    return this.isAllowed && this.preferences.value?.textToSpeechEnabled === true;
  }

  /** The driver wants to hear the notes of a new job. */
  get shouldSpeakNotes(): boolean {
    return this.isAllowed && this.preferences.value?.notesToSpeechEnabled === true;
  }

  /** Resolves when the text has been said, could not be said, or is dropped. Only an empty text is refused. */
  speakText(text: string | undefined): Promise<void> {
    if (!text) {
      return Promise.reject(new TextEmptyError());
    }
    const spoken = new Subject<void>();
    const end = firstValue(race(spoken, this.clears));
    this.requests.next({ text, spoken });
    return end;
  }

  /** Falls silent at once, and drops all texts that wait. */
  async clearAllSpeech(): Promise<void> {
    this.clears.next();
    await this.output.stop().catch((error: unknown) => this.logger.warn('clearAllSpeech', error));
  }

  private get isAllowed(): boolean {
    return !!this.config.value?.canSetSpeechSettings;
  }

  private speak({ text, spoken }: Request): Observable<unknown> {
    return defer(() => this.output.speak(text, { lang: 'en-GB', rate: this.rate })).pipe(
      timeout(patience(text)),
      tap(() => this.logger.info('speakMessage', 'tts finished')),
      switchMap(() => timer(pause)),
      catchError((error: unknown) => {
        this.logger.error('speakMessage', 'Error converting text to speech:', error);
        return of(undefined);
      }),
      tap(() => spoken.next()),
    );
  }
}
