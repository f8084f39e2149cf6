import { contains, type Fields } from '../values.ts';

/** One thing that passed between the fleet and the world. */
export interface JournalEntry {
  /** Grows by one for each entry of the process, also across a reset. */
  readonly seq: number;
  readonly time: string;
  readonly kind: 'frame' | 'request' | 'link';
  /** Towards the fleet, or from it. */
  readonly direction: 'in' | 'out';
  /** The wire ID of a frame, the verb of a back-office request, what happened to a link. */
  readonly name: string;
  readonly body: unknown;
  readonly device?: string;
  /** The frame's address. */
  readonly address?: string;
  /** What was odd about it: unreadable, unknown, refused, lost on purpose. */
  readonly note?: string;
}

/** Which entries are meant; what is left out does not count. */
export interface JournalMatch {
  readonly name?: string;
  readonly kind?: JournalEntry['kind'];
  readonly direction?: JournalEntry['direction'];
  readonly device?: string;
  /** Members that the body must have, however deep; it may have more. */
  readonly body?: Fields;
  /** Only entries after this one. */
  readonly after?: number;
  /** Entries that don't count, by their number. */
  readonly except?: readonly number[];
}

const capacity = 10_000;

/** Everything that came and went, in order. */
export class Journal {
  private entries: JournalEntry[] = [];
  private seq = 0;
  private readonly listeners = new Set<(entry: JournalEntry) => void>();

  record(entry: Omit<JournalEntry, 'seq' | 'time'>): void {
    const recorded = { seq: ++this.seq, time: new Date().toISOString(), ...entry };
    this.entries.push(recorded);
    if (this.entries.length > capacity) {
      this.entries = this.entries.slice(capacity / 10);
    }
    for (const listener of this.listeners) {
      listener(recorded);
    }
  }

  list(match: JournalMatch = {}): JournalEntry[] {
    return this.entries.filter((entry) => matches(entry, match));
  }

  /** The first entry that matches, already here or still to come; none once the time is up. */
  first(match: JournalMatch, timeoutMs: number): Promise<JournalEntry | undefined> {
    const present = this.entries.find((entry) => matches(entry, match));
    if (present) {
      return Promise.resolve(present);
    }
    return new Promise((resolve) => {
      const end = (entry?: JournalEntry): void => {
        clearTimeout(timer);
        stop();
        resolve(entry);
      };
      const timer = setTimeout(end, timeoutMs);
      const stop = this.follow((entry) => {
        if (matches(entry, match)) {
          end(entry);
        }
      });
    });
  }

  /** Calls for each new entry until the returned function is called. */
  follow(listener: (entry: JournalEntry) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  clear(): void {
    this.entries = [];
  }
}

function matches(entry: JournalEntry, match: JournalMatch): boolean {
  return (
    entry.seq > (match.after ?? 0) &&
    (match.name === undefined || entry.name === match.name) &&
    (match.kind === undefined || entry.kind === match.kind) &&
    (match.direction === undefined || entry.direction === match.direction) &&
    (match.device === undefined || entry.device === match.device) &&
    (match.body === undefined || contains(entry.body, match.body)) &&
    !match.except?.includes(entry.seq)
  );
}
