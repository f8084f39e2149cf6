import { Injectable } from '@angular/core';

/** Says a text after those that wait already. Whoever has the phone's voice provides it. */
@Injectable({ providedIn: 'root', useValue: { shouldSpeakNotes: false, speakText: () => undefined } })
export abstract class Speaker {
  /** The driver wants to hear the notes of a new job. */
  abstract readonly shouldSpeakNotes: boolean;
  abstract speakText(text: string): unknown;
}
