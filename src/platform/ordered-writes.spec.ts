/*
 * Runs queued writes on a fake clock and records each when it finishes, so that the list shows
 * what was stored, and in which order.
 */
import { OrderedWrites, STORAGE_TIME_LIMIT } from './ordered-writes';

describe('OrderedWrites', () => {
  let stored: [string, unknown][];
  beforeEach(() => {
    vi.useFakeTimers();
    stored = [];
  });

  /** Each value takes as many milliseconds as it says. */
  const slowWrites = () =>
    new OrderedWrites<number>(async (key, ms) => {
      await new Promise((resolve) => setTimeout(resolve, ms));
      stored.push([key, ms]);
    });

  it('keeps the order of the changes and skips what is overtaken', async () => {
    const writes = slowWrites();
    void writes.put('job', 500);
    // Lets the first write begin; still waiting, it would be overtaken by the later values and
    // skipped.
    await vi.advanceTimersByTimeAsync(1);
    void writes.put('job', 400);
    void writes.put('previous', 100);
    void writes.put('job', 1);
    await vi.runAllTimersAsync();
    expect(stored).toEqual([
      ['job', 500],
      ['previous', 100],
      ['job', 1],
    ]);
  });

  it('tells when a value is stored that is overtaken while it waits', async () => {
    const writes = slowWrites();
    void writes.put('job', 500);
    await vi.advanceTimersByTimeAsync(1);
    void writes.put('job', 100);
    // Waits on 100 first, learns that it was overtaken, and goes on to wait for 50.
    const newest = writes.stored('job').then(() => stored.at(-1));
    void writes.put('job', 50);
    await vi.runAllTimersAsync();
    expect(await newest).toEqual(['job', 50]);
  });

  it('goes on after a write that never ends, and reports it', async () => {
    const writes = slowWrites();
    const hanging = expect(writes.put('job', 2 * STORAGE_TIME_LIMIT)).rejects.toThrow();
    const next = writes.put('user', 1);
    // The first write would take 20000 ms but is given up at 10000; the next starts then and ends
    // 1 ms later.
    await vi.advanceTimersByTimeAsync(STORAGE_TIME_LIMIT + 1);
    await next;
    await hanging;
    expect(stored).toEqual([['user', 1]]);
  });
});
