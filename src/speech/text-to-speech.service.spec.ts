import { TestBed } from '@angular/core/testing';

import { SpeechOutput } from '../platform/speech-output';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { TextToSpeechService } from './text-to-speech.service';

describe('TextToSpeechService', () => {
  let phone: DriverPhone;
  let speech: TextToSpeechService;
  const output = { speak: vi.fn(() => wait1s()), stop: vi.fn(() => Promise.resolve()) };
  const wait1s = () => new Promise<void>((resolve) => setTimeout(resolve, 1000));
  const said = () => output.speak.mock.calls.map(([text]: unknown[]) => text);
  /** How long each promise has taken, in milliseconds. */
  const time = (promise: Promise<void>) => {
    const start = Date.now();
    return promise.then(() => Date.now() - start);
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'info').mockReturnValue();
    TestBed.configureTestingModule({ providers: [{ provide: SpeechOutput, useValue: output }] });
    phone = new DriverPhone();
    speech = TestBed.inject(TextToSpeechService);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('says one text after another, with a pause', async () => {
    const times = Promise.all([time(speech.speakText('one')), time(speech.speakText('two'))]);
    await expect(speech.speakText('')).rejects.toThrow(expect.objectContaining({ name: 'TextEmptyError' }));
    await wait(1000);
    expect(said()).toEqual(['one']);
    await wait(700);
    expect(said()).toEqual(['one', 'two']);
    await wait(2000);
    expect(await times).toEqual([1700, 3400]);
  });

  it('goes on after a text that fails, and after one whose end is never told', async () => {
    output.speak
      .mockRejectedValueOnce(new Error('no voice'))
      .mockReturnValueOnce(new Promise(() => undefined));
    void speech.speakText('one');
    void speech.speakText('two');
    void speech.speakText('three');
    await wait(1);
    expect(said()).toEqual(['one', 'two']);
    await wait(10_000);
    expect(said()).toEqual(['one', 'two', 'three']);
  });

  it('falls silent at once, leaves nobody waiting, and can speak again', async () => {
    const times = Promise.all(['one', 'two'].map((text) => time(speech.speakText(text))));
    await wait(100);
    await speech.clearAllSpeech();
    expect(await times).toEqual([100, 100]);
    void speech.speakText('three');
    await wait(5000);
    expect(said()).toEqual(['one', 'three']);
    expect(output.stop).toHaveBeenCalledOnce();
  });

  it('speaks for drivers who want it, where the fleet allows it', async () => {
    phone.deviceStore.setDevicePreferences({
      ...phone.deviceStore.devicePreferences.value,
      textToSpeechEnabled: true,
    } as never);
    expect(speech.shouldSpeakText).toBe(false);
    await phone.signOn();
    await phone.receive('=CFG{"SSTD":true}');
    expect([speech.shouldSpeakText, speech.shouldSpeakNotes]).toEqual([true, false]);
    phone.appState.setDriverStatus({ isSignedOn: false });
    expect(speech.shouldSpeakText).toBe(false);
  });
});
