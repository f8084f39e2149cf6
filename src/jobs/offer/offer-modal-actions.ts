/** What the offer dialog leaves to the service that opened it, and that closes it after each outcome. */
export interface OfferModalActions {
  /** Whether the phone is where the fleet wants it for an acceptance. */
  canAccept(): boolean;
  accept(): Promise<void>;
  reject(): Promise<void>;
  /** Nobody has answered. */
  timeout(): Promise<void>;
}
