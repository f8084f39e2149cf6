import type { Fields } from '../values.ts';

/** `silent` takes everything in and answers nothing; `down` refuses every connection. */
export type LinkMode = 'up' | 'silent' | 'down';

/** What happens to the next frames with a wire ID, or requests with a verb, instead of the usual. */
export interface Disturbance {
  /** The wire ID or the verb. */
  readonly name: string;
  /** How often; once when left out. */
  readonly times?: number;
  /** Turn the request down with this result code and text. */
  readonly refuse?: { readonly code: number; readonly text: string };
  /** Lose it on the way, in whichever direction it goes: no effect, no answer. */
  readonly lose?: boolean;
  /** Let it wait before it takes effect. */
  readonly delayMs?: number;
  /** Back office only: give this reply instead. */
  readonly reply?: Fields;
  /** Back office only: fail with this HTTP status. */
  readonly status?: number;
}

/** The faults that somebody asked for. */
export class Interference {
  private mode: LinkMode = 'up';
  private recovery: NodeJS.Timeout | undefined;
  private disturbances: { readonly what: Disturbance; left: number }[] = [];

  get link(): LinkMode {
    return this.mode;
  }

  /** Sets the mode, for good or for a while. */
  setLink(mode: LinkMode, forMs?: number): void {
    clearTimeout(this.recovery);
    this.mode = mode;
    if (forMs !== undefined) {
      this.recovery = setTimeout(() => (this.mode = 'up'), forMs).unref();
    }
  }

  disturb(what: Disturbance): void {
    this.disturbances.push({ what, left: what.times ?? 1 });
  }

  /** Takes the oldest disturbance that is waiting for this name, if there is one. */
  next(name: string): Disturbance | undefined {
    const found = this.disturbances.find(({ what }) => what.name === name);
    if (found && --found.left <= 0) {
      this.disturbances = this.disturbances.filter((other) => other !== found);
    }
    return found?.what;
  }

  get waiting(): Disturbance[] {
    return this.disturbances.map(({ what, left }) => ({ ...what, times: left }));
  }

  clear(): void {
    this.setLink('up');
    this.disturbances = [];
  }
}
