import { firstValueFrom, from, timeout } from 'rxjs';

/** A device that hasn't answered by then won't; in milliseconds. */
export const STORAGE_TIME_LIMIT = 10_000;

/**
 * Writes to a storage one at a time, in the order in which they were asked for, so that the last value of a key is
 * what remains. A value that is overtaken while it waits is skipped: a slow phone never falls behind.
 */
export class OrderedWrites<T> {
  private last: Promise<unknown> = Promise.resolve();
  /** Of each key; tells whether it was written or overtaken. */
  private readonly newest = new Map<string, Promise<boolean>>();

  constructor(private readonly write: (key: string, value: T) => Promise<unknown>) {}

  async put(key: string, value: T): Promise<void> {
    const written: Promise<boolean> = this.last.then(async () => {
      const isNewest = this.newest.get(key) === written;
      if (isNewest) {
        await firstValueFrom(from(this.write(key, value)).pipe(timeout(STORAGE_TIME_LIMIT)));
      }
      return isNewest;
    });
    this.newest.set(key, written);
    this.last = written.catch(() => undefined);
    await written;
  }

  /** Ends when what was last put under the key is stored, or a later value; fails when that does. */
  async stored(key: string): Promise<void> {
    let isOvertaken = true;
    while (isOvertaken) {
      isOvertaken = (await this.newest.get(key)) === false;
    }
  }
}
