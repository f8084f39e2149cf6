import type { Disturbance, LinkMode } from './control/interference.ts';
import type { JournalEntry, JournalMatch } from './control/journal.ts';
import type { Operations } from './control/operations.ts';
import type { FleetState, JobSummary } from './control/state.ts';
import type { JobKind } from './dispatch/job-templates.ts';
import type { Fields } from './values.ts';

export type { Disturbance, FleetState, Fields, JobKind, JobSummary, JournalEntry, JournalMatch, LinkMode };

type Input<Name extends keyof Operations> = Parameters<Operations[Name]>[0];
type Output<Name extends keyof Operations> = Awaited<ReturnType<Operations[Name]>>;

/** What `take` looks for beside the name. */
export interface TakeOptions {
  /** Members that the body must have; it may have more. */
  readonly body?: Fields;
  readonly device?: string;
  /** `out` for what the fleet sent; what it received is the default. */
  readonly direction?: 'in' | 'out';
  readonly timeoutMs?: number;
}

/**
 * Steers a running fleet from a test.
 *
 * ```ts
 * const fleet = new FleetControl('http://localhost:4300');
 * await fleet.offer('cash');
 * await page.getByRole('button', { name: 'Start ride' }).click();
 * const accept = await fleet.take('AC');
 * ```
 *
 * A frame goes by its wire ID, a back-office request by its verb. Where somebody is meant, `to` is a phone number
 * or a device id; without it, the driver who signed on last.
 */
export class FleetControl {
  readonly url: string;
  private readonly taken = new Set<number>();
  private from = 0;

  constructor(url: string) {
    this.url = url.replace(/\/$/, '');
  }

  // What came in.

  /**
   * The oldest frame or request of this name that was not taken yet; waits for it when there is none. So nothing
   * is missed between an action and the wait for its effect, and each call gives the next one.
   */
  async take(name: string, { timeoutMs = 10_000, ...match }: TakeOptions = {}): Promise<JournalEntry> {
    const entry = await this.wait(name, match, timeoutMs);
    if (!entry) {
      const seen = await this.call('journal', { direction: 'in', after: this.from });
      const names = seen
        .filter(({ seq }) => !this.taken.has(seq))
        .map((other) => (other.name === name ? `${name} ${JSON.stringify(other.body)}` : other.name));
      throw new Error(
        `No ${name} ${JSON.stringify(match)} within ${timeoutMs} ms; not taken yet: ${names.slice(-40).join(' ')}`,
      );
    }
    this.taken.add(entry.seq);
    return entry;
  }

  /** Makes sure that nothing of this name comes for a while. */
  async expectNone(name: string, forMs: number, match: Omit<TakeOptions, 'timeoutMs'> = {}): Promise<void> {
    const entry = await this.wait(name, match, forMs);
    if (entry) {
      throw new Error(`Unexpected ${name}: ${JSON.stringify(entry.body)}`);
    }
  }

  /** Leaves everything so far behind: `take` and `expectNone` see only what comes from now on. */
  async skip(): Promise<void> {
    this.from = (await this.call('journal', {})).at(-1)?.seq ?? this.from;
  }

  journal(match: JournalMatch = {}): Promise<JournalEntry[]> {
    return this.call('journal', match);
  }

  state(): Promise<FleetState> {
    return this.call('state', undefined);
  }

  // What the dispatch server says.

  /** Any frame; to every connected phone unless somebody is named. */
  async send(id: string, body: Fields = {}, options: { address?: string; to?: string } = {}): Promise<void> {
    await this.call('send', { id, body, ...options });
  }

  /** Offers a job of a kind; `changes` are laid over its fields, by wire keys. */
  offer(
    kind: JobKind = 'cash',
    changes: Fields = {},
    options: { followOn?: boolean; to?: string } = {},
  ): Promise<JobSummary> {
    return this.call('offer', { kind, changes, ...options });
  }

  /** Sends changed fields of a job with a higher generation; of the job under way unless one is named. */
  update(changes: Fields, job?: number): Promise<JobSummary> {
    return this.call('update', { changes, job });
  }

  cancel(options: Input<'cancel'> = {}): Promise<JobSummary> {
    return this.call('cancel', options);
  }

  async broadcast(text: string): Promise<void> {
    await this.call('broadcast', { text });
  }

  /** Writes to the driver; with options it is a question. */
  async chat(text: string, options: readonly string[] = [], to?: string): Promise<number> {
    const { chatID } = await this.call('chat', { text, options, to });
    return chatID;
  }

  async bookOn(queue: number, options: Omit<Input<'bookOn'>, 'queue'> = {}): Promise<void> {
    await this.call('bookOn', { queue, ...options });
  }

  async bookOff(options: Input<'bookOff'> = {}): Promise<void> {
    await this.call('bookOff', options);
  }

  /** Minutes in the sin bin; 0 takes the driver out. */
  async sinBin(minutes: number, options: Omit<Input<'sinBin'>, 'minutes'> = {}): Promise<void> {
    await this.call('sinBin', { minutes, ...options });
  }

  async signOff(options: Input<'signOff'> = {}): Promise<void> {
    await this.call('signOff', options);
  }

  /** Moves every queue up by one vehicle. */
  async moveUp(): Promise<void> {
    await this.call('moveUp', undefined);
  }

  // What goes wrong.

  /** Turns down the next request of this name. */
  refuse(name: string, code: number, text = '', times = 1): Promise<void> {
    return this.disturb({ name, refuse: { code, text }, times });
  }

  /** Loses the next frames or requests of this name on the way, whichever way they go. */
  lose(name: string, times = 1): Promise<void> {
    return this.disturb({ name, lose: true, times });
  }

  delay(name: string, delayMs: number, times = 1): Promise<void> {
    return this.disturb({ name, delayMs, times });
  }

  /** Gives this reply to the next back-office request of this name. */
  reply(name: string, reply: Fields, times = 1): Promise<void> {
    return this.disturb({ name, reply, times });
  }

  async disturb(disturbance: Disturbance): Promise<void> {
    await this.call('disturb', disturbance);
  }

  /**
   * `silent`: the fleet takes everything in and answers nothing. `down`: it drops every connection and takes no
   * new one. The app's own files are still served, as a phone has them with it.
   */
  async link(mode: LinkMode, forMs?: number): Promise<void> {
    await this.call('link', { mode, forMs });
  }

  /** Cuts the dispatch link once; it may come back at once. */
  async drop(to?: string): Promise<void> {
    await this.call('drop', { to });
  }

  // What the fleet is.

  /** Settings that sign-on sends, by wire keys; null takes one away. `push` sends them to who is signed on. */
  async configure(settings: Fields, options: { push?: boolean } = {}): Promise<void> {
    await this.call('configure', { settings, ...options });
  }

  async switches(changes: Input<'switches'>): Promise<void> {
    await this.call('switches', changes);
  }

  async driver(phone: string, changes: Input<'driver'>['changes']): Promise<void> {
    await this.call('driver', { phone, changes });
  }

  async vehicle(registration: string, changes: Input<'vehicle'>['changes']): Promise<void> {
    await this.call('vehicle', { registration, changes });
  }

  async queue(id: number, changes: Input<'queue'>['changes']): Promise<void> {
    await this.call('queue', { id, changes });
  }

  /** Back to the start: data, jobs, faults and journal; every phone is dropped. */
  async reset(): Promise<void> {
    await this.call('reset', undefined);
    this.taken.clear();
  }

  private wait(
    name: string,
    { direction = 'in', ...match }: Omit<TakeOptions, 'timeoutMs'>,
    timeoutMs: number,
  ): Promise<JournalEntry | null> {
    return this.call('wait', {
      match: { name, direction, after: this.from, except: [...this.taken], ...match },
      timeoutMs,
    });
  }

  private async call<Name extends keyof Operations>(name: Name, input: Input<Name>): Promise<Output<Name>> {
    const response = await fetch(`${this.url}/control/${name}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(input ?? {}),
    });
    const output = (await response.json().catch(() => ({}))) as Output<Name> & { error?: string };
    if (!response.ok) {
      throw new Error(`${name}: ${output.error ?? response.statusText}`);
    }
    return output;
  }
}
