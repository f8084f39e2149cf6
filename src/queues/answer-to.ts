import { defer, firstValueFrom, ignoreElements, merge, Observable, timeout } from 'rxjs';

/** The first answer to a request. Fails when the request cannot be sent and when no answer comes in time. */
export function answerTo<Answer>(
  request: () => Promise<void>,
  answers: Observable<Answer>,
  ms: number,
): Promise<Answer> {
  // Who listens only once the request is sent may miss a quick answer.
  return firstValueFrom(merge(answers, defer(request).pipe(ignoreElements())).pipe(timeout({ first: ms })));
}
