import { catchError, map, Observable, OperatorFunction } from 'rxjs';

import { ErrorType, HandledError } from './errors';

/** A server's refusal as a value: its text form is what the form shows. */
export class ErrorIndication extends HandledError {
  constructor(
    refusal: HandledError,
    private readonly text: string,
  ) {
    super(refusal.code, refusal.translatableMessage);
  }

  override toString(): string {
    return this.text;
  }
}

/**
 * Makes a back-office request the action of a form: a success gives one empty value, a refusal gives its
 * {@link ErrorIndication}, and every other failure stays one.
 */
export function mapHandledError(): OperatorFunction<unknown, ErrorIndication | undefined> {
  return (request) =>
    request.pipe(
      map(() => undefined),
      catchError((failure: unknown): Observable<ErrorIndication> => {
        if (!isHandledError(failure)) {
          throw failure;
        }
        return failure.translatableMessage.pipe(map((text) => new ErrorIndication(failure, text)));
      }),
    );
}

export function isHandledError(failure: unknown): failure is HandledError {
  return (failure as HandledError | undefined)?.errorType === ErrorType.HANDLED;
}
