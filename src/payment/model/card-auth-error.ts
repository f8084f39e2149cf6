/** The card from the booking was declined; the message is the server's, and may be empty. */
export class CardAuthError extends Error {
  override readonly name = 'CardAuthError';
}
