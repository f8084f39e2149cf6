import { Injectable } from '@angular/core';
import { TextToSpeech } from '@capacitor-community/text-to-speech';

/** The voice of the phone, or that of the browser. */
@Injectable({ providedIn: 'root' })
export class SpeechOutput {
  /** Ends with the text. An Android phone tells nothing of a text that was cut off. */
  speak(text: string, voice: { readonly lang: string; readonly rate: number }): Promise<void> {
    return TextToSpeech.speak({ text, ...voice });
  }

  /** Cuts off what is being said. */
  stop(): Promise<void> {
    return TextToSpeech.stop();
  }
}
