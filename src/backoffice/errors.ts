import { Observable } from 'rxjs';

/** Tells a refusal that the server gave a reason for from every other failure of a back-office request. */
export enum ErrorType {
  ANY = 0,
  HANDLED = 1,
  UNHANDLED = 2,
}

/** The server answered, and refused with a result code. */
export class HandledError {
  readonly errorType = ErrorType.HANDLED;
  readonly name: string;

  constructor(
    readonly code: number | string,
    /** The refusal in the driver's language, once. */
    readonly translatableMessage: Observable<string>,
  ) {
    this.name = String(code);
  }
}

/** Any other failure (an HTTP status, no network, a time-out, a malformed reply), with the fields it came with. */
export class UnhandledError {
  readonly errorType: ErrorType.UNHANDLED;
  readonly name?: string;
  readonly message?: string;
  /** The HTTP status; 0 when no answer came. */
  readonly status?: number;
  readonly statusText?: string;
  readonly url?: string | null;
  /** The body that the server sent with an HTTP error. */
  readonly error?: unknown;

  constructor(
    failure: unknown,
    readonly translatableMessage: Observable<string>,
  ) {
    if (failure instanceof Error) {
      // An error's own text is not enumerable, and its name often lies in its class.
      this.name = failure.name;
      this.message = failure.message;
    }
    Object.assign(this, failure);
    this.translatableMessage = translatableMessage;
    this.errorType = ErrorType.UNHANDLED;
  }
}

/** The service is out of reach, or too slow, and may have done what it was asked all the same. */
export function hasNoAnswer(failure: unknown): boolean {
  return failure instanceof UnhandledError && (failure.status === 0 || failure.name === 'TimeoutError');
}

/** The fleet's address is needed and the session has no fleet. */
export class NoFleetError extends Error {
  override readonly name = 'NoFleetError';
}
