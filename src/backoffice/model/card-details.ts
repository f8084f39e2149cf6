import { takeFields } from './take-fields';

/** Where a card came from. */
export enum CardType {
  DEFAULT = 0,
  APPLE_PAY = 1,
  GOOGLE_PAY = 2,
}

/** The card with which the driver pays the fleet. It lives for one payment and is never stored or logged. */
export class CardDetails {
  /** The number as it is shown; from the card form only its last four digits. */
  pan = '';
  /** 1 to 12. */
  expiryMonth = 0;
  /** Two digits. */
  expiryYear = 0;
  /** The card's token at the payment provider. */
  cc3DSecureID = '';
  /** Stays empty: the provider's own fields take the security code. */
  cvv = '';
  /** The billing address. */
  address = '';
  postcode = '';
  fromMonth = 0;
  fromYear = 0;
  issueNum = 0;
  cardholderName = '';
  /** The driver allows payments that the fleet starts. */
  isMITEnabled = false;
  /** Keep the card for later payments. */
  remember = false;
  type = CardType.DEFAULT;

  reset(): void {
    Object.assign(this, new CardDetails());
  }

  copy(): CardDetails {
    return Object.assign(new CardDetails(), this);
  }

  /** Takes the fields that the record has, but never a security code. */
  initWithJSON(json: Partial<CardDetails>): this {
    takeFields<CardDetails>(this, { ...json, cvv: '' });
    return this;
  }
}
