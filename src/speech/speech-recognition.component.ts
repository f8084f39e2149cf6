import { Component, DestroyRef, inject, input, OnInit, signal } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { EMPTY, Observable, Subject, takeUntil, timer } from 'rxjs';

import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { SpeechRecognitionOptions, SpeechSteps } from './model/speech-steps';
import { AnswerWords, spokenAnswer } from './model/spoken-answer';
import { SpeechListenerService } from './speech-listener.service';
import { TextToSpeechService } from './text-to-speech.service';

/** Why a dictation was given up. */
export interface DictationEnd {
  readonly source: SpeechSteps | 'FAB';
}

interface StepTexts {
  readonly title: string;
  readonly subTitle?: string;
  /** Said before the step. */
  readonly speech?: string;
}

const maxAttempts = 3;
/** Between steps, and between attempts, in milliseconds. */
const pause = 1000;

/** Takes down a message by voice alone: asks, listens, reads it back, and asks again. */
@Component({
  selector: 'app-speech-recognition',
  imports: [SvgIconComponent, TranslatePipe],
  templateUrl: './speech-recognition.component.html',
  styleUrl: './speech-recognition.component.css',
})
export class SpeechRecognitionComponent implements OnInit {
  private readonly logger = inject(LoggingService).getLogger('SpeechRecognitionComponent');
  private readonly translate = inject(TranslateService);
  private readonly speech = inject(TextToSpeechService);
  private readonly listener = inject(SpeechListenerService);

  readonly options = input.required<SpeechRecognitionOptions>();
  readonly dismiss = input.required<(data?: unknown, role?: string) => void>();

  protected readonly texts = signal<StepTexts | null>(null);
  protected readonly preview = signal('');
  private readonly closes = new Subject<void>();
  private isClosed = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.isClosed = true;
      this.closes.next();
      void this.speech.clearAllSpeech();
    });
  }

  ngOnInit(): void {
    void this.takeDown();
  }

  protected onFabTapped(): void {
    this.dismiss()({ source: 'FAB' } satisfies DictationEnd, 'cancel');
  }

  private async takeDown(): Promise<void> {
    try {
      const end = await this.runSteps();
      if (!this.isClosed) {
        this.dismiss()(...end);
      }
    } catch (error) {
      if (!this.isClosed) {
        this.logger.error('advance', error);
        this.dismiss()(error, 'error');
      }
    }
  }

  private async runSteps(): Promise<[data: unknown, role: string]> {
    const { steps } = this.options();
    let message = '';
    for (const step of steps) {
      const texts = this.translate.instant(`speechRecognition.steps.${SpeechSteps[step]}`) as StepTexts;
      this.texts.set(texts);
      // The microphone must not hear the question.
      await (texts.speech && this.speech.speakText(texts.speech));
      let isRefused = false;
      switch (step) {
        case SpeechSteps.LISTEN:
          message = await this.hear((text) => text);
          break;
        case SpeechSteps.REPEAT_MESSAGE:
          await this.speech.speakText(message);
          break;
        default:
          isRefused = !(await this.hearAnswer());
      }
      if (step !== steps.at(-1)) {
        await this.whileOpen(timer(pause));
      }
      if (isRefused) {
        return [{ source: step } satisfies DictationEnd, 'cancel'];
      }
    }
    return [message, 'confirm'];
  }

  /** Whoever says neither yes nor no, again and again, has not said yes. */
  private async hearAnswer(): Promise<boolean> {
    const words = this.translate.instant('speechRecognition.answers') as AnswerWords;
    let attempts = 0;
    return this.hear((text) => spokenAnswer(text, words) ?? (++attempts < maxAttempts ? undefined : false));
  }

  /** Listens until the text is understood. */
  private async hear<T>(understand: (text: string) => T | undefined): Promise<T> {
    const { silenceDelay } = this.options();
    for (let failures = 0; ; await this.whileOpen(timer(pause))) {
      this.preview.set('');
      try {
        const text = await this.whileOpen(
          this.listener.hear(this.texts()?.title ?? '', silenceDelay, (heard) => this.preview.set(heard)),
        );
        const result = understand(text);
        if (result !== undefined) {
          return result;
        }
      } catch (error) {
        if (this.isClosed || ++failures === maxAttempts) {
          throw error;
        }
        this.logger.warn('listen', error);
      } finally {
        await this.speech.clearAllSpeech();
      }
    }
  }

  /** Fails when the dialog is closed meanwhile. */
  private whileOpen<T>(event: Observable<T>): Promise<T> {
    return firstValue(this.isClosed ? EMPTY : event.pipe(takeUntil(this.closes)));
  }
}
