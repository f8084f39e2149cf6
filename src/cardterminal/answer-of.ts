import { from, throwError, timeout } from 'rxjs';

import { firstValue } from '../ui/streams';
import { SumupErrorCode } from './model/terminal-error';

/** Of most calls; long enough for a reader that has to wake up. In milliseconds. */
const patience = 60_000;

/** A terminal that hangs counts as one that has no answer. */
export function answerOf<T>(call: Promise<T>, limit = patience): Promise<T> {
  const noAnswer = () => throwError(() => SumupErrorCode.TRANSACTION_TIMEOUT);
  return firstValue(from(call).pipe(timeout({ first: limit, with: noAnswer })));
}
