import {
  first,
  firstValueFrom,
  map,
  MonoTypeOperatorFunction,
  Observable,
  throwError,
  throwIfEmpty,
  timeout,
  timer,
} from 'rxjs';

/**
 * A state as a stream: each subscriber gets the current value at once and then every later one, and `value` tells
 * the current one without subscribing. A `BehaviorSubject` is one; so shown, it can only be read.
 */
export interface ObservableValue<T> extends Observable<T> {
  readonly value: T;
}

/** What can be read from another state: `read` for the value now, `stream` for what subscribers get. */
export function derivedValue<S, T>(
  source: ObservableValue<S>,
  read: (state: S) => T,
  stream: (values: Observable<T>) => Observable<T> = (values) => values,
): ObservableValue<T> {
  return Object.defineProperty(stream(source.pipe(map(read))), 'value', {
    get: () => read(source.value),
  }) as ObservableValue<T>;
}

/** The stream's first value; rejects with its failure, or with an `EmptyError` when it ends without a value. */
export function firstValue<T>(stream: Observable<T>): Promise<T> {
  return firstValueFrom(stream);
}

/** Fails when the first value takes longer than `ms`; the later ones may take as long as they like. */
export function timeoutFirst<T>(ms: number): MonoTypeOperatorFunction<T> {
  return (stream) => stream.pipe(timeout({ first: ms }), throwIfEmpty());
}

/**
 * Waits for an answer and asks for it: gives the first value that the stream produces from now on, also when `run`
 * itself causes it. `run` is called once for each subscriber, which already listens by then.
 */
export function replayThenRun<T>(stream: Observable<T>, run?: () => void): Observable<T> {
  return new Observable((subscriber) => {
    subscriber.add(stream.pipe(first()).subscribe(subscriber));
    run?.();
  });
}

/**
 * Paces retries: `request.pipe(retry({ delay: retryWithDelays(true, 1000, 5000) }))` waits 1 s after the first
 * failure and 5 s after each later one. Without `repeatLast` the failure after the last delay passes on.
 */
export function retryWithDelays(
  repeatLast = false,
  ...delays: number[]
): (error: unknown, failures: number) => Observable<unknown> {
  const waits = delays.length > 0 ? delays : [1000, 2500, 3000];
  return (error, failures) => {
    const wait = waits[failures - 1] ?? (repeatLast ? waits.at(-1) : undefined);
    return wait === undefined ? throwError(() => error) : timer(wait);
  };
}
