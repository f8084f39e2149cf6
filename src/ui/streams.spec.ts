import {
  BehaviorSubject,
  EmptyError,
  EMPTY,
  NEVER,
  Observable,
  retry,
  Subject,
  throwError,
  TimeoutError,
} from 'rxjs';

import { derivedValue, firstValue, replayThenRun, retryWithDelays, timeoutFirst } from './streams';

/** What a stream does, in order. */
function record(stream: Observable<unknown>): unknown[] {
  const events: unknown[] = [];
  stream.subscribe({
    next: (value) => events.push(value),
    error: (error: unknown) => events.push(error),
    complete: () => events.push('end'),
  });
  return events;
}

describe('retryWithDelays', () => {
  beforeEach(() => vi.useFakeTimers());

  it.each([
    { repeatLast: undefined, delays: [], waits: [1000, 2500, 3000], ends: true },
    { repeatLast: false, delays: [10, 20], waits: [10, 20], ends: true },
    { repeatLast: true, delays: [1000, 2000], waits: [1000, 2000, 2000, 2000], ends: false },
  ])(
    'waits $waits ms between tries given $repeatLast, $delays',
    async ({ repeatLast, delays, waits, ends }) => {
      const tries: number[] = [];
      const failing = new Observable((subscriber) => {
        tries.push(Date.now());
        subscriber.error('refused');
      });

      const start = Date.now();
      const events = record(failing.pipe(retry({ delay: retryWithDelays(repeatLast, ...delays) })));
      await vi.advanceTimersByTimeAsync(waits.reduce((sum, wait) => sum + wait, 0));

      const expected = waits.reduce((times, wait) => [...times, (times.at(-1) ?? 0) + wait], [start]);
      expect(tries).toEqual(expected);
      expect(events).toEqual(ends ? ['refused'] : []);
    },
  );
});

describe('timeoutFirst', () => {
  beforeEach(() => vi.useFakeTimers());

  it('fails when the first value is late, and gives every later one its time', () => {
    const positions = new Subject<string>();
    const late = record(positions.pipe(timeoutFirst(5000)));
    vi.advanceTimersByTime(4000);
    const inTime = record(positions.pipe(timeoutFirst(5000)));
    vi.advanceTimersByTime(2000);
    positions.next('first');
    positions.next('second');
    vi.advanceTimersByTime(60_000);
    positions.next('third');

    expect(late).toEqual([expect.any(TimeoutError)]);
    expect(inTime).toEqual(['first', 'second', 'third']);
  });

  it('reports a stream that ends without a value', () => {
    expect(record(EMPTY.pipe(timeoutFirst(5000)))).toEqual([expect.any(EmptyError)]);
  });
});

describe('replayThenRun', () => {
  it('gives the answer that arrives while the request is still being sent', () => {
    const answers = new Subject<string>();
    expect(record(replayThenRun(answers, () => answers.next('echo')))).toEqual(['echo', 'end']);
  });

  it('stops listening when nobody waits any more', () => {
    const answers = new Subject<string>();
    replayThenRun(answers).subscribe().unsubscribe();
    expect(answers.observed).toBe(false);
  });

  it.each([
    ['a failure', throwError(() => 'closed'), ['closed']],
    ['an end without an answer', EMPTY, [expect.any(EmptyError)]],
    ['silence', NEVER, []],
  ])('passes on %s', (_, answers, expected) => {
    expect(record(replayThenRun(answers))).toEqual(expected);
  });
});

describe('firstValue', () => {
  it('rejects when the stream ends without a value', async () => {
    await expect(firstValue(EMPTY)).rejects.toThrow(EmptyError);
  });
});

describe('derivedValue', () => {
  it('tells its value now and to each subscriber', () => {
    const state = new BehaviorSubject({ speed: 1 });
    const speed = derivedValue(state, ({ speed }) => speed);
    const seen = record(speed);
    state.next({ speed: 2 });

    expect(speed.value).toBe(2);
    expect(seen).toEqual([1, 2]);
  });
});
