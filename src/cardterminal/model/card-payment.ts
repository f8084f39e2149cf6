import type { TerminalError } from './terminal-error';

/** How far a card payment has come. */
export enum ChipPinAuthStage {
  INITIALISING = 0,
  CHECKING_PREVIOUS = 1,
  GETTING_CREDENTIALS = 2,
  AUTHORISING = 3,
  AUTHORISED = 4,
  CONFIRMED = 5,
  FAILED = 6,
}

/** A confirmed payment in the words for the driver. */
export interface ChipPinAuthResult {
  readonly amount: string;
  readonly authCode: string;
}

/** What the driver sees of a card payment. */
export interface CardPayment {
  readonly journey: number;
  readonly stage: ChipPinAuthStage;
  readonly result?: ChipPinAuthResult;
  readonly failure?: TerminalError;
}
