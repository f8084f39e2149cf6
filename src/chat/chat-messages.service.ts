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
import { DriverAndFleet, recordOf, withRecord } from '../app/state/per-driver-and-fleet';
import { ChatService, ChatVerb } from '../backoffice/chat.service';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { tokenClaims, tokenExpiry } from '../login/model/token-expiry';
import { firstValue } from '../ui/streams';
import { isUnread, latestChatId, mergeChats, withOffset } from './model/chat-list';
import { ChatMessage, ChatMsgType } from './model/chat-message';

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
 * newest on the phone, and sends what the driver writes. Each driver has a conversation of its own with each fleet.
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

  /** The control centre's groups that the drivers' vehicles belong to, by driver and fleet. They stay after the shift. */
  private readonly despatchGroups = new Map<string, number>();

  /** Whose conversation it is now; null while no fleet is known. */
  readonly ownerChanges: Observable<DriverAndFleet | null> = combineLatest([
    this.appState.session,
    this.deviceStore.user,
  ]).pipe(
    map(() => this.owner),
    distinctUntilChanged((last, next) => String(last) === String(next)),
  );
  /** The same while the login holds, else null. */
  readonly login: Observable<DriverAndFleet | null> = this.appState.isLoggedOn.pipe(
    switchMap((isLoggedOn) => (isLoggedOn ? this.ownerChanges : of(null))),
  );
  /** What the phone keeps of this conversation, newest first; null until there was a first look. */
  readonly messages: Observable<readonly ChatMessage[] | null> = combineLatest([
    this.ownerChanges,
    this.deviceStore.chatMessages,
  ]).pipe(map(([owner]) => this.keptFor(owner)));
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
  /** Whose unread ones were asked for without an answer so far: the service may take them for read since. */
  private readonly awaitingNews = new Set<string>();
  /** A token that cannot be used is one line in the log, not one for each look. */
  private reportedToken: string | null = null;

  onReady(): void {
    this.login
      .pipe(
        switchMap((owner) => (owner ? this.poll() : EMPTY)),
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

  get owner(): DriverAndFleet | null {
    return this.appState.driverAndFleet;
  }

  get despatchGroupId(): number {
    return this.despatchGroups.get(String(this.owner)) ?? 0;
  }

  set despatchGroupId(id: number) {
    this.despatchGroups.set(String(this.owner), id);
  }

  /** Without a list, everything. */
  markMessagesAsRead(seen?: readonly Pick<ChatMessage, 'chatID'>[]): void {
    const ids = seen && new Set(seen.map(({ chatID }) => chatID));
    const news = this.kept.filter(({ hasViewed, chatID }) => !hasViewed && (!ids || ids.has(chatID)));
    if (news.length > 0) {
      this.cacheMessages(news.map((message) => ({ ...message, hasViewed: true })));
    }
  }

  /** Takes messages into what the phone keeps of a conversation, in place of older copies. */
  cacheMessages(messages: readonly ChatMessage[], owner = this.owner): void {
    this.store(mergeChats(messages, this.keptFor(owner) ?? []), owner);
  }

  /**
   * Puts the newest messages in place of what the phone keeps. What no look has brought yet is still to be seen; on a new
   * phone, what none has fetched.
   */
  async refreshChatCache(): Promise<void> {
    const { owner, lastFetchedId } = this;
    const before = this.keptFor(owner);
    if (before) {
      this.awaitingNews.add(String(owner));
    }
    const newest = await firstValue(this.retrieve(Environment.maxCacheMessageCount));
    this.awaitingNews.delete(String(owner));
    const kept = this.keptFor(owner) ?? [];
    const messages = withViews(newest, kept, ({ chatID, read }) => (before ? chatID <= lastFetchedId : read));
    // What came meanwhile may be missing in the answer.
    const since = kept.filter(({ chatID }) => chatID > latestChatId(before));
    this.store(mergeChats(messages, since), owner);
    if (String(owner) === String(this.owner)) {
      this.lastFetchedId = Math.max(this.lastFetchedId, latestChatId(newest));
    }
  }

  /** Some messages from before the given one, for who reads further back. They are not kept. */
  getBackSearchedChatMessages(chatID: number): Promise<readonly ChatMessage[]> {
    return firstValue(this.retrieve(Environment.messageCount, chatID, false));
  }

  private get kept(): readonly ChatMessage[] {
    return this.keptFor(this.owner) ?? [];
  }

  private keptFor(owner: DriverAndFleet | null): readonly ChatMessage[] | null {
    const all = this.deviceStore.chatMessages.value;
    if (!isList(all)) {
      return recordOf(all, owner);
    }
    // An older version of the app has left it: it is the driver's, in whichever fleet.
    const own = all.filter(({ driverUserId }) => owner && (driverUserId ?? owner[0]) === owner[0]);
    return own.length > 0 ? own.map(withOffset) : null;
  }

  private store(messages: readonly ChatMessage[], owner: DriverAndFleet | null): void {
    if (owner) {
      const all = this.deviceStore.chatMessages.value;
      const newest = messages.slice(0, Environment.maxCacheMessageCount);
      this.deviceStore.setChatMessages(withRecord(isList(all) ? null : all, owner, newest));
    }
  }

  /** Looks for new messages now, whenever one is announced, and when it is time again, until nobody listens. */
  private poll(): Observable<unknown> {
    // What the driver has sent has no operator until a look has brought it, too.
    const fetched = this.kept.filter(
      ({ type, operator }) => type !== ChatMsgType.fromDriver || operator !== undefined,
    );
    this.lastFetchedId = latestChatId(fetched);
    // Who has no messages is told so after the first look.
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
      return this.isTokenUsable() ? this.fetchNew(isFirst) : EMPTY;
    }).pipe(
      timeout(fetchTimeout),
      catchError((error: unknown) => {
        if (error instanceof TimeoutError) {
          this.logger.error(
            'checkIfStuck',
            `A look for messages has hung for ${String(fetchTimeout)} ms`,
            String(this.owner),
          );
          isCalledFor.next(true);
          return EMPTY;
        }
        this.logger.warn('procChatFetch', error);
        return EMPTY;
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

  /** What the first look of a login finds read, the driver has read on another phone. */
  private fetchNew(isFirst: boolean): Observable<readonly ChatMessage[]> {
    const lastChatID = this.lastFetchedId;
    return this.chat
      .post<CheckReply>(ChatVerb.CHECK, { lastChatID, despatchGroupID: this.despatchGroupId })
      .pipe(
        switchMap(({ count, hasReadMessages }) => {
          const owner = String(this.owner);
          if (!count && !hasReadMessages) {
            this.awaitingNews.delete(owner);
            return of([]);
          }
          // What was handed out in an answer that got lost is not counted again.
          const isAnswerLost = this.awaitingNews.has(owner);
          // The driver's own ones that the phone has already come with them.
          const known = this.kept.filter(({ chatID }) => chatID > lastChatID);
          const wanted = count && !isAnswerLost ? count + known.length : Environment.maxCacheMessageCount;
          // After the driver's own ones, what else comes may have been written since the check.
          const areSeen = !count && !isAnswerLost && (isFirst || known.length === 0);
          if (count) {
            this.awaitingNews.add(owner);
          }
          return this.retrieve(wanted, lastChatID).pipe(
            tap(() => this.awaitingNews.delete(owner)),
            map((messages) => withViews(messages, this.kept, () => areSeen)),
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
      .pipe(map(({ chat }) => (chat ?? []).map(withOffset)));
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

/** Fetched messages: those that the phone has already are as seen as they were. */
function withViews(
  fetched: readonly ChatMessage[],
  kept: readonly ChatMessage[],
  isSeen: (message: ChatMessage) => boolean,
): ChatMessage[] {
  const known = new Map(kept.map(({ chatID, hasViewed }) => [chatID, !!hasViewed]));
  return fetched.map((message) => ({
    ...message,
    hasViewed: known.get(message.chatID) ?? isSeen(message),
  }));
}

function isList(all: DeviceStoreService['chatMessages']['value']): all is readonly ChatMessage[] {
  return Array.isArray(all);
}
