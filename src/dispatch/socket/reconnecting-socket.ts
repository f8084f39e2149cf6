import { race, timer } from 'rxjs';

import { firstValue } from '../../ui/streams';
import { Connection, LinkProblem, OpenConnection } from './connection';

/** How long each try may take before the next one begins. */
const connectTimeout = 60_000;
const pauseBetweenAttempts = 1_000;
/** A hung connection never tells that it has closed. */
const closeTimeout = 5_000;
/** A phone that can't write a frame says so at once, but one that has written it may say nothing. */
const refusalTimeout = 1_000;

export interface SocketEvents {
  opened(): void;
  received(frame: string): void;
  /** The link is down; the next attempt follows by itself. */
  dropped(problem: LinkProblem): void;
}

interface Frame {
  readonly text: string;
  canWait: boolean;
  /** Tells the sender whether it has left the phone. */
  readonly settle: (hasLeft: boolean) => void;
}

/**
 * Keeps a link to one address up from `start` to `close`, over one connection after the other. It waits in
 * `pause`, tries in `connecting` and carries frames in `open`; whatever goes wrong leads back to `pause`, and only
 * `close` leads to `closed`, which is for good.
 *
 * Phone and browser run this same machine, each over its own kind of connection. A reconnecting socket from a
 * library would serve the browser alone, and what the browser tests prove would not hold for the phone.
 */
export class ReconnectingSocket {
  private phase: 'pause' | 'connecting' | 'open' | 'closed' = 'pause';
  /** Each phase has at most one way out in time. */
  private timer?: ReturnType<typeof setTimeout>;
  /** Only this connection's reports count: one that was given up may still report its open or its end. */
  private connection?: Connection;
  /** Frames for the next open, oldest first. They outlive every connection, and end with the link. */
  private queue: Frame[] = [];

  constructor(
    private readonly address: string,
    private readonly openConnection: OpenConnection,
    private readonly events: SocketEvents,
  ) {}

  private get isOpen(): boolean {
    return this.phase === 'open';
  }

  /** Does nothing once the link is closed: a driver may have signed off before it began. */
  start(): void {
    if (this.phase === 'pause') {
      this.connect();
    }
  }

  /** Sends now or, what can wait, as soon as the link is up. Gives whether the text has left the phone in that way. */
  send(text: string, canWait: boolean): Promise<boolean> {
    return new Promise((settle) => this.pass({ text, canWait, settle }));
  }

  /** Replaces a connection that stands but no longer answers. While the link is down an attempt runs anyway. */
  restart(): void {
    if (this.isOpen) {
      this.drop({ type: 'close', reason: 'No answer' });
    }
  }

  /** Drops what was not sent, and settles when the server has seen the end or can no longer be waited for. */
  async close(): Promise<void> {
    const open = this.isOpen ? this.connection : undefined;
    this.queue.splice(0).forEach(({ settle }) => settle(false));
    this.endConnection();
    this.enter('closed');
    if (open) {
      await firstValue(race(open.ended, timer(closeTimeout)));
    }
  }

  private connect(): void {
    this.enter('connecting', connectTimeout, () =>
      this.drop({ type: 'error', code: 1006, reason: 'TIMEOUT' }),
    );
    const connection = this.openConnection(this.address, {
      opened: () => {
        // A connection may report its open twice.
        if (connection === this.connection && this.phase === 'connecting') {
          this.open(connection);
        }
      },
      received: (frame) => {
        if (connection === this.connection) {
          this.events.received(frame);
        }
      },
    });
    this.connection = connection;
    void connection.ended.then((problem) => {
      if (connection === this.connection) {
        this.drop(problem);
      }
    });
  }

  private open(connection: Connection): void {
    this.enter('open');
    this.queue.splice(0).forEach((frame) => this.write(frame, connection));
    this.events.opened();
  }

  private pass(frame: Frame): void {
    if (this.connection && this.isOpen) {
      this.write(frame, this.connection);
    } else if (frame.canWait && this.phase !== 'closed') {
      this.queue.push(frame);
    } else {
      frame.settle(false);
    }
  }

  private write(frame: Frame, connection: Connection): void {
    const silence = setTimeout(() => {
      // A busy phone may give it back after that, and the sender counts on it.
      frame.canWait = true;
      frame.settle(true);
    }, refusalTimeout);
    const writing = connection.send(frame.text).finally(() => clearTimeout(silence));
    writing.then(
      () => frame.settle(true),
      () => {
        if (!frame.canWait) {
          frame.settle(false);
        } else if (connection === this.connection) {
          this.queue.push(frame);
        } else {
          // The next connection may stand by now.
          this.pass(frame);
        }
      },
    );
  }

  private drop(problem: LinkProblem): void {
    this.endConnection();
    this.enter('pause', pauseBetweenAttempts, () => this.connect());
    this.events.dropped(problem);
  }

  private endConnection(): void {
    this.connection?.close();
    this.connection = undefined;
  }

  private enter(phase: typeof this.phase, afterMs?: number, next?: () => void): void {
    clearTimeout(this.timer);
    this.phase = phase;
    this.timer = next && setTimeout(next, afterMs);
  }
}
