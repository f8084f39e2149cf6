/** Books the way back for the last passenger. The feature provides it when there is one. */
export abstract class ReturnBooking {
  abstract open(): Promise<unknown>;
}
