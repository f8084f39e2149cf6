import { defer, first, ignoreElements, merge, Observable, ObservableInput } from 'rxjs';

/** The first answer to a request, or at once the failure to send it. Bound the wait. */
export function answerTo<Answer>(
  request: () => ObservableInput<void>,
  answers: Observable<Answer>,
): Observable<Answer> {
  // Who listens only once the request is sent may miss a quick answer.
  return merge(answers, defer(request).pipe(ignoreElements())).pipe(first());
}
