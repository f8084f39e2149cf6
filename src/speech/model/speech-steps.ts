/** What the dictation of a message goes through. */
export enum SpeechSteps {
  ASK_FOR_START = 0,
  LISTEN = 1,
  REPEAT_MESSAGE = 2,
  ASK_CONFIRM = 3,
}

export interface SpeechRecognitionOptions {
  readonly steps: readonly SpeechSteps[];
  /** How long an iPhone's driver is silent at the end of a text, in milliseconds. */
  readonly silenceDelay: number;
}

export const defaultSpeechOptions: SpeechRecognitionOptions = {
  steps: [SpeechSteps.ASK_FOR_START, SpeechSteps.LISTEN, SpeechSteps.REPEAT_MESSAGE, SpeechSteps.ASK_CONFIRM],
  silenceDelay: 2500,
};
