import { inject, Injectable, InjectionToken } from '@angular/core';
import {
  BehaviorSubject,
  distinctUntilChanged,
  filter,
  map,
  merge,
  MonoTypeOperatorFunction,
  NEVER,
  Observable,
  Subject,
  switchMap,
  timeout,
  TimeoutError,
} from 'rxjs';

import { LoggingService } from '../../logging/logging.service';
import { hasNativeWebsocket } from '../../platform/native-websocket';
import { derivedValue, firstValue, ObservableValue, replayThenRun } from '../../ui/streams';
import { AnyMsg, Msg } from '../messages/msg';
import { WsMsg } from '../messages/ws-msg';
import { openBrowserConnection } from './browser-connection';
import { LinkProblem, OpenConnection } from './connection';
import { LinkOutage } from './link-outage';
import { MessageFilter, OutgoingMessage } from './message-filter';
import { openNativeConnection } from './native-connection';
import { ReconnectingSocket } from './reconnecting-socket';

export { MessageFilter, type OutgoingMessage } from './message-filter';

/** After an outage, the server needs no longer than this to say what it could not, in milliseconds. */
const catchUpTime = 10_000;

/** What `send` does while the link is down, or when it goes down just then. */
export enum SendMode {
  /** Drops the message. */
  FIRE_AND_FORGET,
  /** Keeps the message and sends it as soon as the link is up again. */
  QUEUE_UNTIL_STABLE,
  /** The same, but ends only when the message has left the phone, and fails when the link is closed before. */
  QUEUE_UNTIL_SENT,
  /** Fails with `MessageNotSent`. */
  ERROR,
}

/** The link's state, with the numbers of the web platform's own sockets. */
export enum LinkState {
  CONNECTING,
  OPEN,
  CLOSING,
  CLOSED,
}

export class MessageNotSent extends Error {
  override readonly name = 'MessageNotSent';

  constructor() {
    super('Socket not ready, not sending');
  }
}

/** Whether a request has failed for want of a link: it could not be sent, or there was no answer in time. */
export function isLinkFailure(error: unknown): boolean {
  return error instanceof MessageNotSent || error instanceof TimeoutError;
}

export class ConnectionAlreadyExists extends Error {
  override readonly name = 'ConnectionAlreadyExists';

  constructor() {
    super('Socket already has a connection handler');
  }
}

/** The link was closed, by a sign-off, while somebody waited for it to open. */
export class ConnectionClosed extends Error {
  override readonly name = 'ConnectionClosed';

  constructor() {
    super('Socket was closed');
  }
}

/** How connections are made here: over the phone's native socket where there is one. */
export const OPEN_CONNECTION = new InjectionToken<OpenConnection>('OpenConnection', {
  providedIn: 'root',
  factory: () => (hasNativeWebsocket() ? openNativeConnection : openBrowserConnection),
});

/** The app's one link to the dispatch server. It stands from `connect` to `close`, over any number of drops. */
@Injectable({ providedIn: 'root' })
export class WebsocketService {
  private readonly logger = inject(LoggingService).getLogger('Ondrel.Websocket');
  private readonly filter = inject(MessageFilter);
  private readonly openConnection = inject(OPEN_CONNECTION);

  private readonly messages = new Subject<AnyMsg>();
  private readonly problem = inject(LinkOutage).problem;
  private readonly state = new BehaviorSubject(LinkState.CLOSED);
  private readonly reopens = new Subject<void>();

  private link?: ReconnectingSocket;
  /** Ends when the last link has closed: the server could take a late close for the end of the new link. */
  private closing: Promise<void> = Promise.resolve();

  /** Every message that arrives from now on. */
  readonly message: Observable<AnyMsg> = this.messages;
  /** Why the link is down; null again at every open and with every frame that arrives. */
  readonly error: ObservableValue<LinkProblem | null> = this.problem;
  readonly readyState = derivedValue(this.state, (state) => state, distinctUntilChanged());
  /** The link is up again after it was down, whatever had happened to it. */
  readonly reopened: Observable<void> = this.reopens;

  /** Opens the link and resolves when it is up, however long that takes; `close` makes it fail. */
  async connect(address: string): Promise<void> {
    if (this.link) {
      throw new ConnectionAlreadyExists();
    }
    this.logger.info('connect', 'SOCKET CONNECTING');
    let wasOpen = false;
    const link = new ReconnectingSocket(address, this.openConnection, {
      opened: () => {
        this.logger.info('onopen');
        this.problem.next(null);
        this.state.next(LinkState.OPEN);
        if (wasOpen) {
          this.reopens.next();
        }
        wasOpen = true;
      },
      received: (frame) => this.receive(frame),
      dropped: (problem) => {
        // One warning for each outage; the attempts that fail meanwhile come every second.
        this.logger[this.problem.value ? 'debug' : 'warn']('onclose', problem);
        this.state.next(LinkState.CLOSED);
        this.problem.next(problem);
      },
    });
    this.link = link;
    this.state.next(LinkState.CONNECTING);
    void this.closing.then(() => link.start());
    await this.untilOpen();
  }

  /** Replaces a connection that hangs, and resolves when the link is up again; `close` makes it fail. */
  async restart(): Promise<void> {
    this.link?.restart();
    await this.untilOpen();
  }

  /** Ends the link and drops what it has not sent. */
  async close(): Promise<void> {
    if (this.link) {
      const closed = Promise.all([this.closing, this.link.close()]);
      this.link = undefined;
      this.state.next(LinkState.CLOSING);
      this.closing = closed.then(() => {
        // The next link may be waiting already.
        if (!this.link) {
          this.state.next(LinkState.CLOSED);
        }
      });
    }
    await this.closing;
  }

  /**
   * Sends a copy of the message, stamped with the current position and driver status. With null in place of a mode
   * it goes out exactly as it is, or fails.
   */
  async send(message: OutgoingMessage, mode: SendMode | null = SendMode.ERROR): Promise<void> {
    const link = this.link;
    const stamped = mode === null ? message : await this.filter.bindToMessage(message);
    // Stamping may take seconds, and what was meant for a link that has ended never goes to the next one.
    if (link && link === this.link) {
      this.logger.trace('send', stamped);
      const canWait = mode === SendMode.QUEUE_UNTIL_STABLE || mode === SendMode.QUEUE_UNTIL_SENT;
      const hasLeft = link.send(String(stamped), canWait);
      if (mode === SendMode.QUEUE_UNTIL_STABLE || (await hasLeft)) {
        return;
      }
    }
    if (mode !== SendMode.FIRE_AND_FORGET) {
      this.logger.warn('send', 'Socket not ready, not sending', message);
      throw new MessageNotSent();
    }
  }

  /**
   * Sends the message and gives the server's one answer to it, or fails with the `Error` message that answers it.
   * It does not end by itself when no answer comes, even if the message could not be sent: bound the wait.
   */
  sendThenRespond(message: OutgoingMessage, mode: SendMode | null = SendMode.ERROR): Observable<AnyMsg> {
    return replayThenRun(this.answersTo(message), () => {
      // Logged by then, and for the caller the same as no answer: it asks again when its time is up, but would take
      // any other failure for the server's refusal.
      this.send(message, mode).catch(() => undefined);
    });
  }

  /** Marks a message that is yet to be sent, and gives the server's answers to it; an `Error` message is a failure. */
  answersTo(message: OutgoingMessage): Observable<AnyMsg> {
    const guid = crypto.randomUUID();
    message.messageGUID = guid;
    return this.message.pipe(
      filter(({ messageGUID }) => messageGUID === guid),
      map((answer) => {
        if (answer.id === WsMsg.Error.ID) {
          throw answer;
        }
        return answer;
      }),
    );
  }

  /** Fails when no answer comes in time, or soon after an outage, which may have taken the request or the answer along. */
  answerWithin<T>(ms: number): MonoTypeOperatorFunction<T> {
    const lost = this.reopens.pipe(switchMap(() => NEVER.pipe(timeout(catchUpTime))));
    return (answer) => merge(answer, lost).pipe(timeout(ms));
  }

  private receive(frame: string): void {
    const message = Msg.factory(frame);
    this.logger.trace('onmessage', message);
    this.problem.next(null);
    if (message) {
      this.messages.next(message);
    }
  }

  private async untilOpen(): Promise<void> {
    const link = this.link;
    await firstValue(
      this.state.pipe(
        filter((state) => {
          if (!link || link !== this.link) {
            throw new ConnectionClosed();
          }
          return state === LinkState.OPEN;
        }),
      ),
    );
  }
}
