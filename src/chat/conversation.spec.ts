/*
 * Drives a real Conversation against a simulated phone, with only the alert sound and the
 * background state replaced. Creating the Conversation subscribes it to the cached messages and
 * starts a refresh, so each test prepares the phone's store and replies before it calls open.
 * TestBed.tick then runs the effect that marks messages as read, and the tests compare three views
 * of the result: the days shown, the new messages held apart, and what ChatMessagesService still
 * counts as unread.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of, Subject, throwError } from 'rxjs';

import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { PerDriverAndFleet, recordOf } from '../app/state/per-driver-and-fleet';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { firstValue } from '../ui/streams';
import { ChatMessagesService } from './chat-messages.service';
import { Conversation } from './conversation';
import { ConversationSightService } from './conversation-sight.service';
import { ChatMessage, ChatMsgType } from './model/chat-message';

/**
 * The number also sets the minute, so a higher chatID is a later message: 3 is written at 12:03 on
 * 5 January, local time.
 */
const message = (chatID: number, more: Partial<ChatMessage> = {}): ChatMessage => ({
  chatID,
  text: `Text ${String(chatID)}`,
  type: ChatMsgType.fromAdmin,
  read: false,
  time: new Date(2026, 0, 5, 12, chatID).toISOString(),
  ...more,
});

describe('Conversation', () => {
  let phone: DriverPhone;
  let conversation: Conversation;
  // A subject with a value from the start, so that the sight service knows at once that the app is
  // in front.
  let inBackground: BehaviorSubject<boolean | null>;
  const stop = vi.fn((_sound: string) => Promise.resolve());

  const open = () => TestBed.inject(Conversation);
  const ids = (messages: readonly ChatMessage[]) => messages.map(({ chatID }) => chatID);
  // The tick has to come first: messages move from the new ones to the days only once the effect
  // has marked them as read.
  const shown = (conversation: Conversation) => {
    TestBed.tick();
    return conversation.days().map(({ messages }) => ids(messages));
  };
  // Asks the service, not the page, so it also shows whether the mark has reached the shared
  // cache.
  const unread = () => firstValue(TestBed.inject(ChatMessagesService).unreadMessages).then(ids);

  beforeEach(() => {
    vi.useFakeTimers();
    inBackground = new BehaviorSubject<boolean | null>(false);
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [
        Conversation,
        { provide: AlertSoundService, useValue: { stop } },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
      ],
    });
    phone = new DriverPhone();
    // Without an open page nothing is in sight, and no message would ever leave newMessages.
    TestBed.inject(ConversationSightService).isPageOpen.set(true);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('shows at once what is on the phone, by its days, and keeps to it when the refresh fails', async () => {
    const justAfterMidnight = new Date(2026, 0, 6, 0, 30).toISOString();
    // Stored newest first, but shown oldest first. Message 3 falls at 00:30 on the next day and so
    // gets a day of its own.
    phone.deviceStore.setChatMessages([message(3, { time: justAfterMidnight }), message(2), message(1)]);
    conversation = open();
    TestBed.tick();
    expect(conversation.days()).toMatchObject([{ date: '2026-01-05' }, { date: '2026-01-06' }]);
    await wait(0);
    expect(conversation.isOutdated()).toBe(true);
    expect(shown(conversation)).toEqual([[1, 2], [3]]);
    expect(conversation.newMessages()).toEqual([]);
  });

  // Each row gives a way to stop seeing the end of the conversation and its way back. The last row
  // may name conversation because its functions run only after the test has assigned it.
  it.each<[string, () => void, () => void]>([
    ['under an offer', () => phone.appState.setIsOnJobOffer(7), () => phone.appState.setIsOnJobOffer(0)],
    [
      'under the offer of a next job',
      () => phone.appState.setIsOnFojOffer(7),
      () => phone.appState.setIsOnFojOffer(0),
    ],
    ['behind another app', () => inBackground.next(true), () => inBackground.next(false)],
    ['reading further up', () => conversation.isAtEnd.set(false), () => conversation.isAtEnd.set(true)],
  ])('holds new messages apart, and lets them sound, while the driver is %s', async (_, leave, comeBack) => {
    phone.replies['driverRetrieve'] = { chat: [message(2), message(1)] };
    conversation = open();
    await wait(0);
    leave();
    TestBed.tick();
    // Opening has already stopped the sound for messages 1 and 2; only calls from here on count.
    stop.mockClear();
    TestBed.inject(ChatMessagesService).cacheMessages([message(3)]);
    expect([shown(conversation), ids(conversation.newMessages())]).toEqual([[[1, 2]], [3]]);
    expect([await unread(), stop.mock.calls]).toEqual([[3], []]);
    // Makes the effect's last missing condition true, so message 3 is read and the sound stopped
    // exactly once.
    comeBack();
    expect([shown(conversation), ids(conversation.newMessages())]).toEqual([[[1, 2, 3]], []]);
    expect([await unread(), stop.mock.calls]).toEqual([[], [['chatAlertSound']]]);
  });

  it('leaves unread what comes when its page is gone', async () => {
    const answer = new Subject<object>();
    phone.deviceStore.setChatMessages([message(1, { hasViewed: true })]);
    phone.post.mockReturnValueOnce(answer);
    open();
    // The Conversation itself lives on and still takes the answer that comes next; only the sight
    // is lost, so message 2 stays unread.
    TestBed.inject(ConversationSightService).isPageOpen.set(false);
    answer.next({ chat: [message(2), message(1)] });
    await wait(0);
    TestBed.tick();
    expect(await unread()).toEqual([2]);
  });

  it('goes further back, and leaves the newest on the phone', async () => {
    phone.replies['driverRetrieve'] = { chat: [message(9), message(8)] };
    conversation = open();
    await wait(0);
    // The failed search must leave the page as it was and also release isSearching, or the second
    // call would return without asking.
    phone.post.mockReturnValueOnce(throwError(() => new Error('no network')));
    await conversation.searchBack();
    expect(shown(conversation)).toEqual([[8, 9]]);
    phone.post.mockReturnValueOnce(of({ chat: [message(7), message(6)] }));
    await conversation.searchBack();
    expect(phone.post).toHaveBeenLastCalledWith(
      'driverRetrieve',
      expect.objectContaining({ lastChatID: 8, searchForward: false, count: 20 }),
    );
    expect(shown(conversation)).toEqual([[6, 7, 8, 9]]);
    const { chatMessages } = phone.deviceStore;
    const owner = phone.appState.driverAndFleet;
    // Destroys the Conversation, which then writes its messages to the cache for the owner it was
    // opened with. The store and the owner are therefore taken beforehand.
    TestBed.resetTestingModule();
    const kept = recordOf(chatMessages.value as PerDriverAndFleet<ChatMessage[]>, owner);
    expect(ids(kept ?? [])).toEqual([9, 8, 7, 6]);
  });
});
