import { TestBed } from '@angular/core/testing';
import { NEVER, Observable, of, Subject, throwError } from 'rxjs';

import { ChatVerb } from '../backoffice/chat.service';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { ChatMessagesService } from './chat-messages.service';
import { ChatSenderService } from './chat-sender.service';
import { isUnread } from './model/chat-list';
import { ChatMessage, ChatMsgType } from './model/chat-message';

const now = new Date(2026, 0, 5, 12).getTime();
const tokenUntil = (time: number) => `.${btoa(JSON.stringify({ exp: time / 1000 }))}.`;

const message = (chatID: number, more: Partial<ChatMessage> = {}): ChatMessage => ({
  chatID,
  text: `Message ${String(chatID)}`,
  type: ChatMsgType.fromAdmin,
  read: false,
  time: '2026-01-05T11:00:00Z',
  ...more,
});

describe('ChatMessagesService', () => {
  let phone: DriverPhone;
  let chat: ChatMessagesService;
  const nothingNew = { count: 0, hasReadMessages: false };
  const answers = new Map<string, () => Observable<object>>();

  const looks = () => phone.post.mock.calls.filter(([verb]) => verb === ChatVerb.CHECK).length;
  /** How many looks for messages there are in that time. */
  const looksWithin = async (ms: number) => {
    const before = looks();
    await wait(ms);
    return looks() - before;
  };
  const answerOnce = (check: object, chat: readonly ChatMessage[] = []) => {
    answers.set(ChatVerb.CHECK, () => {
      answers.set(ChatVerb.CHECK, () => of(nothingNew));
      return of(check);
    });
    answers.set(ChatVerb.RETRIEVE, () => of({ chat }));
  };
  const kept = () => {
    let list: readonly ChatMessage[] | null = null;
    chat.messages.subscribe((messages) => (list = messages)).unsubscribe();
    return list as readonly ChatMessage[] | null;
  };
  const idsOf = (list: readonly ChatMessage[] | null) => list?.map(({ chatID }) => chatID);
  const unread = () => idsOf(kept()?.filter(isUnread) ?? null);
  const logIn = async (id: number, fleetID: number) => {
    phone.appState.clearSession();
    phone.deviceStore.setUser({ id });
    phone.appState.setSession({ jwt: tokenUntil(now + 3_600_000), fleet: { fleetID } as never });
    await wait(0);
  };

  beforeEach(() => {
    vi.useFakeTimers({ now });
    vi.clearAllMocks();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    answers.clear();
    answers.set(ChatVerb.CHECK, () => of(nothingNew));
    phone = new DriverPhone();
    phone.post.mockImplementation((verb) => answers.get(verb)?.() ?? of(phone.replies[verb] ?? {}));
    phone.appState.setSession({ jwt: tokenUntil(now + 3_600_000) });
    chat = TestBed.inject(ChatMessagesService);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('looks for messages as often as the shift and the fleet ask for', async () => {
    chat.onReady();
    expect(looks()).toBe(1);
    expect(await looksWithin(60_000)).toBe(2);

    await phone.signOn();
    expect(await looksWithin(60_000)).toBe(2);
    await phone.receive('=CFG{}');
    expect(await looksWithin(60_000)).toBe(6);

    await phone.receive('=CFG{"CMNE":true}');
    expect(await looksWithin(60_000)).toBe(1);
    await wait(10_000);
    const before = looks();
    await phone.receive('=NCM{}');
    expect(looks()).toBe(before + 1);
    expect(await looksWithin(59_999)).toBe(0);

    phone.appState.setSession({ jwt: null });
    expect(await looksWithin(120_000)).toBe(0);
  });

  it('looks once more after a look in which messages were announced', async () => {
    chat.onReady();
    await phone.signOn();
    await phone.receive('=CFG{"CMNE":true}');
    const answer = new Subject<object>();
    answers.set(ChatVerb.CHECK, () => answer);
    await phone.receive('=NCM{}');
    await phone.receive('=NCM{}');
    await phone.receive('=NCM{}');
    answers.set(ChatVerb.CHECK, () => of(nothingNew));
    const before = looks();
    answer.next(nothingNew);
    answer.complete();
    expect(await looksWithin(1000)).toBe(0);
    expect(looks()).toBe(before + 1);
  });

  it('starts again when a look hangs, and goes on after one that fails', async () => {
    answers.set(ChatVerb.CHECK, () => NEVER);
    chat.onReady();
    expect(await looksWithin(34_000)).toBe(0);
    answers.set(ChatVerb.CHECK, () => throwError(() => new Error('no network')));
    expect(await looksWithin(2000)).toBe(1);
    expect(kept()).toBeNull();
    expect(await looksWithin(30_000)).toBe(1);
  });

  it('asks for nothing with a token that has run out', async () => {
    phone.appState.setSession({ jwt: tokenUntil(now - 1000) });
    chat.onReady();
    expect(await looksWithin(120_000)).toBe(0);
    phone.appState.setSession({ jwt: tokenUntil(now + 3_600_000) });
    expect(await looksWithin(30_000)).toBe(1);
  });

  it('keeps the newest messages of this driver, unread as the service says', async () => {
    phone.deviceStore.setChatMessages([
      ...Array.from({ length: 49 }, (_, index) => message(100 - index, { hasViewed: true, driverUserId: 5 })),
      message(40, { driverUserId: 6 }),
      message(39),
    ]);
    answerOnce({ count: 3, hasReadMessages: true }, [
      message(103),
      message(102, { type: ChatMsgType.fromDriver }),
      message(101),
    ]);
    chat.onReady();
    expect(phone.post).toHaveBeenCalledWith(ChatVerb.CHECK, { lastChatID: 100, despatchGroupID: 0 });
    expect(phone.post).toHaveBeenCalledWith(ChatVerb.RETRIEVE, {
      count: 3,
      searchForward: true,
      lastChatID: 100,
      despatchGroupID: 0,
    });
    expect(idsOf(kept())).toEqual(Array.from({ length: 50 }, (_, index) => 103 - index));
    expect(unread()).toEqual([103, 101]);

    answerOnce({ count: 0, hasReadMessages: true }, [message(104)]);
    await wait(30_000);
    expect(kept()?.[0]).toMatchObject({ chatID: 104, hasViewed: true });
    expect(unread()).toEqual([103, 101]);
  });

  it('keeps the conversations of drivers and fleets apart', async () => {
    // An older version of the app kept one list.
    phone.deviceStore.setChatMessages([message(9, { driverUserId: 5 }), message(8)]);
    chat.onReady();
    chat.despatchGroupId = 4;
    answerOnce({ count: 1, hasReadMessages: false }, [message(10)]);
    await wait(30_000);
    expect(unread()).toEqual([10, 9, 8]);

    phone.post.mockClear();
    await logIn(5, 102);
    expect(phone.post).toHaveBeenCalledWith(ChatVerb.CHECK, { lastChatID: 0, despatchGroupID: 0 });
    expect(unread()).toEqual([]);
    chat.cacheMessages([message(10, { text: 'Another' })]);
    chat.markMessagesAsRead();
    await logIn(6, 101);
    expect(unread()).toEqual([]);

    await logIn(5, 101);
    expect(phone.post).toHaveBeenLastCalledWith(ChatVerb.CHECK, { lastChatID: 10, despatchGroupID: 4 });
    expect(unread()).toEqual([10, 9, 8]);
  });

  it.each([
    ['2026-01-05T11:00:00', '2026-01-05T11:00:00Z'],
    ['2026-01-05T11:00:00.5Z', '2026-01-05T11:00:00.5Z'],
    ['2026-01-05T11:00:00+02:00', '2026-01-05T11:00:00+02:00'],
  ])('takes the time %s for %s', (time, taken) => {
    answerOnce({ count: 1, hasReadMessages: false }, [message(1, { time })]);
    chat.onReady();
    expect(kept()?.[0].time).toBe(taken);
  });

  it('misses no message that was written before one of the driver', async () => {
    phone.deviceStore.setChatMessages([message(10, { hasViewed: true })]);
    chat.onReady();
    chat.cacheMessages([message(12, { type: ChatMsgType.fromDriver, hasViewed: true })]);
    phone.post.mockClear();
    answerOnce({ count: 2, hasReadMessages: false }, [
      message(12, { type: ChatMsgType.fromDriver }),
      message(11),
    ]);
    await wait(30_000);
    expect(phone.post).toHaveBeenCalledWith(ChatVerb.CHECK, { lastChatID: 10, despatchGroupID: 0 });
    expect(unread()).toEqual([11]);
  });

  it('refreshes what it keeps, and leaves unseen what was not on the screen', async () => {
    const answer = new Subject<object>();
    phone.deviceStore.setChatMessages([message(3), message(1, { hasViewed: true })]);
    chat.onReady();
    answers.set(ChatVerb.RETRIEVE, () => answer);
    const refresh = chat.refreshChatCache();
    chat.cacheMessages([message(5)]);
    answer.next({ chat: [message(4), message(3), message(2)] });
    await refresh;
    expect(idsOf(kept())).toEqual([5, 4, 3, 2]);
    expect(unread()).toEqual([5, 4, 3]);

    // The service counts as read what a phone has fetched.
    answerOnce({ count: 0, hasReadMessages: true }, [message(5), message(4)]);
    await wait(30_000);
    expect(unread()).toEqual([5, 4, 3]);

    answers.set(ChatVerb.RETRIEVE, () => throwError(() => new Error('no network')));
    await expect(chat.refreshChatCache()).rejects.toThrow('no network');
    expect(kept()).toHaveLength(4);
  });

  it('keeps a late answer for the last driver from the next one', async () => {
    const answer = new Subject<object>();
    answers.set(ChatVerb.RETRIEVE, () => answer);
    chat.onReady();
    const refresh = chat.refreshChatCache();
    phone.deviceStore.setUser({ id: 6 });
    answer.next({ chat: [message(3)] });
    await refresh;
    expect(kept()).toEqual([]);
    // An older message is news to this one.
    await wait(30_000);
    expect(phone.post).toHaveBeenLastCalledWith(ChatVerb.CHECK, { lastChatID: 0, despatchGroupID: 0 });
    phone.deviceStore.setUser({ id: 5 });
    expect(kept()).toHaveLength(1);
  });

  it('takes for seen what it finds on a new phone and another one has fetched', async () => {
    answers.set(ChatVerb.CHECK, () => NEVER);
    answers.set(ChatVerb.RETRIEVE, () => of({ chat: [message(2), message(1, { read: true })] }));
    chat.onReady();
    await chat.refreshChatCache();
    expect([idsOf(kept()), unread()]).toEqual([[2, 1], [2]]);
  });

  it('marks the given messages as seen, or all', () => {
    phone.deviceStore.setChatMessages([message(3), message(2), message(1)]);
    chat.markMessagesAsRead([message(2)]);
    expect(unread()).toEqual([3, 1]);
    chat.markMessagesAsRead();
    expect(unread()).toEqual([]);
  });

  it('tells of what is written between the two requests that follow an own message', async () => {
    chat.onReady();
    await wait(1000);
    answerOnce({ count: 1, hasReadMessages: false }, [message(100)]);
    await wait(30_000);
    chat.markMessagesAsRead();
    phone.replies['driverSend'] = {
      chatID: 101,
      text: 'On my way',
      type: ChatMsgType.fromDriver,
      read: true,
    };
    await TestBed.inject(ChatSenderService).send('On my way');
    expect(unread()).toEqual([]);
    answerOnce({ count: 0, hasReadMessages: true }, [
      message(102, { text: 'Wait for the next caller' }),
      message(101, { type: ChatMsgType.fromDriver, read: true }),
    ]);
    await wait(30_000);
    expect(idsOf(kept())).toEqual([102, 101, 100]);
    expect(unread()).toEqual([102]);
  });

  it('begins a login with what was written before an own message that no look has brought yet', async () => {
    chat.cacheMessages([message(99, { operator: '' }), message(101, { type: ChatMsgType.fromDriver })]);
    chat.onReady();
    await wait(0);
    expect(phone.post).toHaveBeenCalledWith(ChatVerb.CHECK, expect.objectContaining({ lastChatID: 99 }));
  });

  it('takes for seen what another phone has fetched since an own message that no look has brought', async () => {
    const own = message(100, { type: ChatMsgType.fromDriver });
    chat.cacheMessages([message(99, { hasViewed: true, operator: '' }), own]);
    answerOnce({ count: 0, hasReadMessages: true }, [message(101), own]);
    chat.onReady();
    await wait(0);
    expect(idsOf(kept())).toEqual([101, 100, 99]);
    expect(unread()).toEqual([]);
  });

  it.each<[string, () => unknown]>([
    ['was lost', () => wait(30_000)],
    ['the page of the conversation has lost', () => expect(chat.refreshChatCache()).rejects.toThrow()],
    ['was lost before a new login', () => wait(30_000).then(() => logIn(1, 101))],
  ])('tells of a message whose first answer %s', async (_, lose) => {
    await logIn(1, 101);
    chat.onReady();
    await wait(1000);
    answers.set(ChatVerb.CHECK, () => of({ count: 1, hasReadMessages: false }));
    answers.set(ChatVerb.RETRIEVE, () => throwError(() => new Error('lost')));
    await lose();
    answerOnce({ count: 0, hasReadMessages: true }, [message(100, { read: true })]);
    await wait(30_000);
    expect(idsOf(kept())).toEqual([100]);
    expect(unread()).toEqual([100]);
  });

  it('asks for a message whose answer got lost also when another one has come since', async () => {
    chat.cacheMessages([message(99, { hasViewed: true })]);
    chat.onReady();
    await wait(1000);
    answers.set(ChatVerb.CHECK, () => of({ count: 1, hasReadMessages: false }));
    answers.set(ChatVerb.RETRIEVE, () => throwError(() => new Error('lost')));
    await wait(30_000);
    // The service has handed out 100 and counts only 101; it gives the newest of those that are asked for.
    const newer = [message(101), message(100, { read: true })];
    answerOnce({ count: 1, hasReadMessages: true });
    answers.set(ChatVerb.RETRIEVE, () => {
      const { count } = phone.post.mock.lastCall?.[1] as { count: number };
      return of({ chat: newer.slice(0, count) });
    });
    await wait(30_000);
    expect(unread()).toEqual([101, 100]);
  });
});
