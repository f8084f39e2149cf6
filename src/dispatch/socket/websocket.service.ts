import { Injectable } from '@angular/core';
import { BehaviorSubject, Observable, Subject } from 'rxjs';

import { AnyMsg, Msg } from '../messages/msg';

/** What `send` does while the link is down. */
export enum SendMode {
  /** Drops the message. */
  FIRE_AND_FORGET,
  /** Keeps the message and sends it as soon as the link is up again. */
  QUEUE_UNTIL_STABLE,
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

/** Why the link is down. Only some reasons come with a code. */
export interface LinkProblem {
  readonly type: 'close' | 'error';
  readonly code?: number;
  readonly reason?: string;
}

/** Gives the message to send in place of the one it gets, which it leaves as it is. */
export abstract class MessageFilter {
  abstract bindToMessage<T extends Msg>(message: T): Promise<T>;
}

/** The app's one link to the dispatch server. */
@Injectable({ providedIn: 'root' })
export class WebsocketService {
  /** Every message that arrives from now on. */
  readonly message: Observable<AnyMsg> = new Subject<AnyMsg>();
  /** Why the link is down; null again at every open and with every frame that arrives. */
  readonly error: Observable<LinkProblem | null> = new BehaviorSubject<LinkProblem | null>(null);
  readonly readyState: Observable<LinkState> = new BehaviorSubject(LinkState.CLOSED);

  /** Opens the link and resolves when it is up, however long that takes; `close` makes it fail. */
  connect(_address: string): Promise<void> {
    throw new Error('Not built yet');
  }

  /** Ends the link and drops what it has not sent. */
  close(): Promise<void> {
    throw new Error('Not built yet');
  }

  /**
   * Sends a copy of the message, stamped with the current position and driver status. With null in place of
   * a mode it goes out exactly as it is.
   */
  send(_message: Msg, _mode: SendMode | null = SendMode.ERROR): Promise<void> {
    throw new Error('Not built yet');
  }

  /**
   * Sends the message and gives the server's one answer to it, or fails with the `Error` message that answers
   * it. It never ends by itself when no answer comes, even if the message could not be sent: bound the wait.
   */
  sendThenRespond(_message: Msg, _mode: SendMode | null = SendMode.ERROR): Observable<AnyMsg> {
    throw new Error('Not built yet');
  }
}
