import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { defer, NEVER, Observable, of, throwError } from 'rxjs';

import english from '../assets/i18n/en.json';
import { defaultSpeechOptions, SpeechSteps } from './model/speech-steps';
import { SpeechListenerService } from './speech-listener.service';
import { SpeechRecognitionComponent } from './speech-recognition.component';
import { TextToSpeechService } from './text-to-speech.service';

const silence = throwError(() => new Error('nothing heard'));

describe('SpeechRecognitionComponent', () => {
  /** What the driver says, and what the phone does. */
  let answers: Observable<string>[];
  let events: string[];
  const dismiss = vi.fn();

  const open = (steps = defaultSpeechOptions.steps) => {
    const fixture = TestBed.createComponent(SpeechRecognitionComponent);
    fixture.componentRef.setInput('options', { ...defaultSpeechOptions, steps });
    fixture.componentRef.setInput('dismiss', dismiss);
    fixture.detectChanges();
    return fixture;
  };

  beforeEach(() => {
    vi.useFakeTimers();
    dismiss.mockClear();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    events = [];
    const speakText = async (text: string) => {
      await new Promise((resolve) => setTimeout(resolve, 500));
      events.push(text);
    };
    const hear = () =>
      defer(() => {
        events.push('listens');
        return answers.shift() ?? NEVER;
      });
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: SpeechListenerService, useValue: { hear } },
        { provide: TextToSpeechService, useValue: { speakText, clearAllSpeech: () => Promise.resolve() } },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
  });
  afterEach(() => vi.restoreAllMocks());

  it('opens the microphone only when the question has been asked, and gives the message', async () => {
    answers = [of('YES please'), silence, of('On my way'), of('yes')];
    open();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(events).toEqual([
      'Do you want to reply?',
      'listens',
      'listens',
      'listens',
      'Here is your message',
      'On my way',
      'Do you want to send?',
      'listens',
    ]);
    expect(dismiss).toHaveBeenCalledExactlyOnceWith('On my way', 'confirm');
  });

  it.each([
    ['no to replying', [of('nope')], [{ source: SpeechSteps.ASK_FOR_START }, 'cancel']],
    [
      'yes and no, again and again',
      [of('yes'), of('Text'), of('yes no'), of('well'), of('no yes')],
      [{ source: SpeechSteps.ASK_CONFIRM }, 'cancel'],
    ],
    ['nothing', [silence, silence, silence], [expect.any(Error), 'error']],
  ])('ends when the driver says %s', async (_what, said, end) => {
    answers = [...said];
    open();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(dismiss).toHaveBeenCalledExactlyOnceWith(...end);
  });

  it('asks nothing more once it is closed', async () => {
    answers = [NEVER];
    const fixture = open();
    await vi.advanceTimersByTimeAsync(1000);
    fixture.destroy();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(events).toEqual(['Do you want to reply?', 'listens']);
    expect(dismiss).not.toHaveBeenCalled();
  });
});
