import { inject, Injectable } from '@angular/core';

import { TopDialog, TopLayerService } from '../app/alerts/top-layer.service';
import { Platform } from '../platform/platform';
import { SpeechInput } from '../platform/speech-input';
import { defaultSpeechOptions, SpeechRecognitionOptions } from './model/speech-steps';
import { SpeechRecognitionComponent } from './speech-recognition.component';

export class SpeechRecognitionNotAvailable extends Error {
  override readonly name = 'SpeechRecognitionNotAvailable';
}

export class SpeechRecognitionPermissionDenied extends Error {
  override readonly name = 'SpeechRecognitionPermissionDenied';
}

/** Opens the dictation of a message. */
@Injectable({ providedIn: 'root' })
export class SpeechRecognitionController {
  private readonly platform = inject(Platform);
  private readonly speech = inject(SpeechInput);
  private readonly topLayer = inject(TopLayerService);

  async isAvailable(): Promise<boolean> {
    await this.platform.ready();
    return this.speech.isAvailable().catch(() => false);
  }

  /** Closes with the role "confirm" and the text, or with the `DictationEnd` that says why there is none. */
  async open(options: Partial<SpeechRecognitionOptions> = {}): Promise<TopDialog> {
    if (!(await this.isAvailable())) {
      throw new SpeechRecognitionNotAvailable();
    }
    if (!(await this.speech.isAllowed())) {
      throw new SpeechRecognitionPermissionDenied();
    }
    return this.topLayer.present(SpeechRecognitionComponent, {
      options: { ...defaultSpeechOptions, ...options },
    });
  }
}
