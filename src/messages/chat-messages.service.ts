import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  BehaviorSubject,
  catchError,
  combineLatest,
  defer,
  distinctUntilChanged,
  EMPTY,
  filter,
  map,
  merge,
  Observable,
  of,
  repeat,
  switchMap,
  tap,
  timeout,
  TimeoutError,
  timer,
} from 'rxjs';

import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { Environment } from '../app/state/environment';
import { ChatService, ChatVerb } from '../backoffice/chat.service';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { tokenClaims, tokenExpiry } from '../login/model/token-expiry';
import { firstValue } from '../ui/streams';
import { isUnread, latestChatId, mergeChats } from './model/chat-list';
import { ChatMessage } from './model/chat-message';

/** What the service tells of a message that it has just taken. */
export type SentMessage = Pick<ChatMessage, 'chatID' | 'read' | 'text' | 'type'>;
export type AnsweredMessage = Pick<ChatMessage, 'chatID' | 'operator' | 'text' | 'type' | 'response'>;

interface CheckReply {
  /** How many messages are new, when one of them is unread. */
  readonly count: number;
  /** There are new ones that some phone has fetched before. */
  readonly hasReadMessages: boolean;
}

/** How long a look for new messages may take, in milliseconds, until another one takes its place. */
const fetchTimeout = 35_000;

/**
 * The written talk with the fleet's control centre: looks for new messages while a driver is logged in, keeps the
 * newest on the phone, and sends what the driver writes.
 */
@Injectable({ providedIn: 'root' })
export class ChatMessagesService {
  private readonly logger = inject(LoggingService).getLogger('ChatMessagesService');
  private readonly clock = inject(SteadyClock);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly chat = inject(ChatService);
  private readonly websocket = inject(WebsocketService);
  private readonly destroyed = inject(DestroyRef);

  /** The control centre's group that the driver's vehicle belongs to. It stays after the shift. */
  despatchGroupId = 0;

  /** The driver whose login holds, or null. */
  readonly loggedOnUser = combineLatest([this.appState.isLoggedOn, this.deviceStore.user]).pipe(
    map(([isLoggedOn, user]) => (isLoggedOn && user?.id) || null),
    distinctUntilChanged(),
  );
  /** What the phone keeps of this driver's messages, newest first; null until there was a first look. */
  readonly messages: Observable<readonly ChatMessage[] | null> = combineLatest([
    this.deviceStore.chatMessages,
    this.deviceStore.user.pipe(
      map((user) => user?.id ?? null),
      distinctUntilChanged(),
    ),
  ]).pipe(map(([messages, userId]) => ofUser(messages, userId)));
  readonly unreadMessages: Observable<readonly ChatMessage[]> = this.messages.pipe(
    map((messages) => messages?.filter(isUnread) ?? []),
  );

  /** How soon to look again, and whether the dispatch server says when to. */
  private readonly schedule = combineLatest([this.appState.isSignedOn, this.appState.driverConfig]).pipe(
    map(([isSignedOn, config]) =>
      isSignedOn && config ? (config.chatmailNotificationEnabled ? 'announced' : 'signedOn') : 'signedOff',
    ),
    distinctUntilChanged(),
  );
  /**
   * The last message that a look has brought. A message that the driver has sent since may be later than one of the
   * control centre that is still to be fetched.
   */
  private lastFetchedId = 0;
  /** A token that cannot be used is one line in the log, not one for each look. */
  private reportedToken: string | null = null;

  onReady(): void {
    this.loggedOnUser
      .pipe(
        switchMap((userId) => (userId === null ? EMPTY : this.poll())),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
  }

  /** Rejects when the control centre has not got it. */
  sendMessage(text: string): Promise<SentMessage> {
    return firstValue(this.chat.post(ChatVerb.SEND, { text, despatchGroupID: this.despatchGroupId }));
  }

  /** Answers a question with one of its options, counted from 0. Rejects when the control centre has not got it. */
  sendResponseOption(chatID: number, option: number): Promise<AnsweredMessage> {
    return firstValue(this.chat.post(ChatVerb.RESPOND, { chatID, option }));
  }

  /** Without a list, everything. */
  markMessagesAsRead(seen?: readonly Pick<ChatMessage, 'chatID'>[]): void {
    const messages = this.deviceStore.chatMessages.value ?? [];
    const ids = seen && new Set(seen.map(({ chatID }) => chatID));
    const isNews = ({ hasViewed, chatID }: ChatMessage) => !hasViewed && (!ids || ids.has(chatID));
    if (messages.some(isNews)) {
      this.deviceStore.setChatMessages(
        messages.map((message) => (isNews(message) ? { ...message, hasViewed: true } : message)),
      );
    }
  }

  /** Whose messages these are. */
  get userId(): number | null {
    return this.deviceStore.user.value?.id ?? null;
  }

  /** Takes messages into what the phone keeps, in place of older copies, unless the phone has another driver by now. */
  cacheMessages(messages: readonly ChatMessage[], driverUserId = this.userId): void {
    if (driverUserId !== this.userId) {
      return;
    }
    const own = messages.map((message) => ({ ...message, driverUserId }));
    this.store(mergeChats(own, this.kept));
  }

  /** Puts the newest messages in place of what the phone keeps, all of them as seen. */
  async refreshChatCache(): Promise<void> {
    const driverUserId = this.userId;
    const lastKept = latestChatId(this.kept);
    const newest = await firstValue(this.retrieve(Environment.maxCacheMessageCount));
    if (this.userId === driverUserId) {
      this.lastFetchedId = Math.max(this.lastFetchedId, latestChatId(newest));
      const seen = newest.map((message) => ({ ...message, hasViewed: true, driverUserId }));
      // What came meanwhile may be missing in the answer.
      const since = this.kept.filter(({ chatID }) => chatID > lastKept);
      this.store(mergeChats(seen, since));
    }
  }

  /** Some messages from before the given one, for who reads further back. They are not kept. */
  getBackSearchedChatMessages(chatID: number): Promise<readonly ChatMessage[]> {
    return firstValue(this.retrieve(Environment.messageCount, chatID, false));
  }

  private get kept(): readonly ChatMessage[] {
    return ofUser(this.deviceStore.chatMessages.value, this.userId) ?? [];
  }

  private store(messages: readonly ChatMessage[]): void {
    this.deviceStore.setChatMessages(messages.slice(0, Environment.maxCacheMessageCount));
  }

  /** Looks for new messages now, whenever one is announced, and when it is time again, until nobody listens. */
  private poll(): Observable<unknown> {
    this.lastFetchedId = latestChatId(this.kept);
    // The first look also leaves only this driver's messages on the phone.
    let isFirst = true;
    const isCalledFor = new BehaviorSubject(false);
    const announcements = this.schedule.pipe(
      switchMap((schedule) =>
        schedule === 'announced'
          ? this.websocket.message.pipe(ofMessageType(WsMsg.NewChatmailMessage))
          : EMPTY,
      ),
      tap(() => isCalledFor.next(true)),
    );
    const looks = defer(() => {
      isCalledFor.next(false);
      return this.isTokenUsable() ? this.fetchNew() : EMPTY;
    }).pipe(
      timeout(fetchTimeout),
      catchError((error: unknown) => {
        if (error instanceof TimeoutError) {
          this.logger.error(
            'checkIfStuck',
            `A look for messages has hung for ${String(fetchTimeout)} ms`,
            this.userId,
          );
          isCalledFor.next(true);
          return EMPTY;
        }
        this.logger.warn('procChatFetch', error);
        return of([]);
      }),
      tap((messages) => {
        if (isFirst || messages.length > 0) {
          isFirst = false;
          this.lastFetchedId = Math.max(this.lastFetchedId, latestChatId(messages));
          this.cacheMessages(messages);
        }
      }),
      repeat({ delay: () => merge(isCalledFor.pipe(filter(Boolean)), this.untilNextLook()) }),
    );
    return merge(announcements, looks);
  }

  /** The time counts from now, however often the schedule changes. */
  private untilNextLook(): Observable<unknown> {
    const start = this.clock.now();
    const periods = {
      signedOff: Environment.signedOffMsgPollingInterval,
      signedOn: Environment.nonWSMsgPollingInterval,
      announced: Environment.signedOnMsgPollingInterval,
    };
    return this.schedule.pipe(
      switchMap((schedule) => timer(Math.max(start + periods[schedule] - this.clock.now(), 0))),
    );
  }

  private fetchNew(): Observable<readonly ChatMessage[]> {
    const lastChatID = this.lastFetchedId;
    return this.chat
      .post<CheckReply>(ChatVerb.CHECK, { lastChatID, despatchGroupID: this.despatchGroupId })
      .pipe(
        switchMap(({ count, hasReadMessages }) => {
          if (!count && !hasReadMessages) {
            return of([]);
          }
          // The driver's own ones that the phone has already come with them.
          const known = this.kept.filter(({ chatID }) => chatID > lastChatID);
          const wanted = count ? count + known.length : Environment.maxCacheMessageCount;
          return this.retrieve(wanted, lastChatID).pipe(
            map((messages) => messages.map((message) => ({ ...message, hasViewed: !count }))),
          );
        }),
      );
  }

  private retrieve(count: number, lastChatID = 0, searchForward = true): Observable<readonly ChatMessage[]> {
    return this.chat
      .post<{ chat?: readonly ChatMessage[] }>(ChatVerb.RETRIEVE, {
        count,
        searchForward,
        despatchGroupID: this.despatchGroupId,
        ...(lastChatID && { lastChatID }),
      })
      .pipe(map(({ chat }) => chat ?? []));
  }

  /** A job may outlast the login; until the driver has renewed it, the service would refuse every request. */
  private isTokenUsable(): boolean {
    const jwt = this.appState.session.value?.jwt ?? null;
    const expiry = tokenExpiry(jwt);
    const isUsable = expiry === null ? tokenClaims(jwt) !== null : expiry >= Date.now();
    if (!isUsable && jwt !== this.reportedToken) {
      this.reportedToken = jwt;
      this.logger.error('isJWTExpiredOrEmpty', expiry === null ? 'jwt cannot be read' : 'jwt expired');
    }
    return isUsable;
  }
}

function ofUser(
  messages: readonly ChatMessage[] | null,
  userId: number | null,
): readonly ChatMessage[] | null {
  // Those of older versions of the app name no user.
  return messages && messages.filter(({ driverUserId }) => driverUserId == null || driverUserId === userId);
}
