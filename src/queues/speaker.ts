import { Injectable } from '@angular/core';

import { TextToSpeechService } from '../speech/text-to-speech.service';

/** Says a text after those that wait already. */
@Injectable({ providedIn: 'root', useExisting: TextToSpeechService })
export abstract class Speaker {
  /** The driver wants to hear the notes of a new job. */
  abstract readonly shouldSpeakNotes: boolean;
  abstract speakText(text: string): unknown;
}
