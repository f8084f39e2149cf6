import { Injectable } from '@angular/core';

/** Says a text after those that wait already. Whoever has the phone's voice provides it. */
@Injectable({ providedIn: 'root', useValue: { speakText: () => undefined } })
export abstract class Speaker {
  abstract speakText(text: string): unknown;
}
