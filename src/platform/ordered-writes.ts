import { firstValueFrom, from, timeout } from 'rxjs';

/** A device that hasn't answered by then won't; in milliseconds. */
export const STORAGE_TIME_LIMIT = 10_000;

/**
 * Writes to a storage one at a time, in the order in which they were asked for, so that the last value of a key is
 * what remains. A value that is overtaken while it waits is skipped: a slow phone never falls behind.
 */
export class OrderedWrites<T> {
  private last: Promise<unknown> = Promise.resolve();
  private readonly newest = new Map<string, symbol>();

  constructor(private readonly write: (key: string, value: T) => Promise<unknown>) {}

  async put(key: string, value: T): Promise<void> {
    const turn = Symbol(key);
    this.newest.set(key, turn);
    const written = this.last.then(async () => {
      if (this.newest.get(key) === turn) {
        await firstValueFrom(from(this.write(key, value)).pipe(timeout(STORAGE_TIME_LIMIT)));
      }
    });
    this.last = written.catch(() => undefined);
    await written;
  }
}
