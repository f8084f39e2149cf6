import { eventText, LogAppender, LogEvent } from '../../logging/logging.service';

/** How long a post may take, in milliseconds. */
const POST_TIMEOUT = 30_000;

/** How many events may wait while posts hang. More would fill the memory of a phone that is out of reach for hours. */
const LONGEST_QUEUE = 200;

/** What each record tells beside the event: the phone, who drives, and what they were at. */
export interface LogExtras {
  readonly deviceId: string;
  readonly driverUserId: number | null;
  readonly fleetId: number | null;
  readonly fleetName: string | null;
  readonly driverStatus: number;
  readonly jobId: unknown;
  readonly taxiId: string | number | null;
  readonly appVersion: string;
  readonly model: string;
  readonly os: string;
}

/**
 * Posts each log event as a signed record, one at a time and only when the screen has nothing to do. A record that
 * does not arrive is lost, but never in silence: the next one that does is followed by one that counts the lost.
 *
 * Nothing in here may log, or every lost record would bring forth another one.
 */
export class TolvexLogApiAppender implements LogAppender {
  private readonly queue: { readonly event: LogEvent; readonly extras: LogExtras }[] = [];
  private isPosting = false;
  private lost = 0;
  private lostSince = new Date();
  private key?: Promise<CryptoKey>;

  constructor(
    private readonly url: string,
    /** Base64 of the text whose bytes sign the records. */
    private readonly secret: string,
    private readonly readExtras: () => LogExtras,
  ) {}

  append(event: LogEvent): void {
    if (this.queue.length >= LONGEST_QUEUE) {
      this.countLoss();
      return;
    }
    this.queue.push({ event, extras: this.readExtras() });
    if (!this.isPosting) {
      void this.postAll();
    }
  }

  private async postAll(): Promise<void> {
    this.isPosting = true;
    for (let next = this.queue.shift(); next; next = this.queue.shift()) {
      if ((await this.post(next.event, next.extras)) && this.lost > 0) {
        await this.reportLosses();
      }
    }
    this.isPosting = false;
  }

  private async reportLosses(): Promise<void> {
    const { lost, lostSince } = this;
    const event: LogEvent = {
      logger: 'TolvexLogApiAppender',
      level: 'INFO',
      time: new Date(),
      parts: [
        'logFailure',
        `${lost} log messages lost during loss of comms,`,
        `loss started at: ${lostSince.toUTCString()}`,
      ],
    };
    this.lost = 0;
    if (!(await this.post(event, this.readExtras()))) {
      this.lost += lost;
      this.lostSince = lostSince;
    }
  }

  /** Tells whether the record arrived. */
  private async post(event: LogEvent, extras: LogExtras): Promise<boolean> {
    try {
      await untilIdle();
      const [method] = event.parts;
      const record = JSON.stringify({
        logger: event.logger,
        timestamp: event.time.toISOString(),
        level: event.level,
        method,
        messages: eventText(event),
        ...extras,
      });
      const reply = await fetch(this.url, {
        method: 'POST',
        headers: { Authorization: await this.sign(record) },
        body: record,
        priority: 'low',
        signal: AbortSignal.timeout(POST_TIMEOUT),
      });
      // Read to its end, it leaves the connection to the next post.
      await reply.text();
      if (reply.ok) {
        return true;
      }
    } catch {
      // Counted like a refusal.
    }
    this.countLoss();
    return false;
  }

  private async sign(record: string): Promise<string> {
    this.key ??= importKey(this.secret);
    const signature = await crypto.subtle.sign('HMAC', await this.key, new TextEncoder().encode(record));
    return btoa(String.fromCharCode(...new Uint8Array(signature)));
  }

  private countLoss(): void {
    if (this.lost === 0) {
      this.lostSince = new Date();
    }
    this.lost++;
  }
}

/** The key is the decoded secret read as text, each byte one character. */
async function importKey(secret: string): Promise<CryptoKey> {
  const key = new TextEncoder().encode(atob(secret));
  return crypto.subtle.importKey('raw', key, { name: 'HMAC', hash: 'SHA-256' }, false, ['sign']);
}

/** Waits a second at most: a hidden page is never idle. */
function untilIdle(): Promise<void> {
  return new Promise((resolve) => {
    if ('requestIdleCallback' in window) {
      requestIdleCallback(() => resolve(), { timeout: 1000 });
    } else {
      setTimeout(resolve);
    }
  });
}
