/** What the driver waits for while a passenger pays by card. */
export enum ChipPinAuthStage {
  INITIALISING = 0,
  CHECKING_PREVIOUS = 1,
  GETTING_CREDENTIALS = 2,
  AUTHORISING = 3,
  AUTHORISED = 4,
}

export interface PaidByCard {
  readonly kind: 'paid';
  /** In units of the currency. */
  readonly amount: number;
  readonly authCode: string;
}

/** What has come of a card payment, as the terminal has it on record. */
export type CardRecord =
  | PaidByCard
  | { readonly kind: 'unpaid'; readonly failure?: unknown }
  /** The money may be taken or not. */
  | { readonly kind: 'unclear'; readonly failure: unknown };

/** The terminal may also have lost its login: then it takes no money before it has a new one. */
export type CardOutcome = CardRecord | { readonly kind: 'logged-out' };

export function failureOf(outcome: CardOutcome | undefined): unknown {
  return outcome && 'failure' in outcome ? outcome.failure : undefined;
}
