import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';

import { AlertSoundService } from '../app/device/alert-sound.service';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { ChatMessagesService } from './chat-messages.service';
import { Conversation } from './conversation';
import { ChatMessage, ChatMsgType } from './model/chat-message';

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

  const open = () => TestBed.inject(Conversation);
  const ids = (messages: readonly ChatMessage[]) => messages.map(({ chatID }) => chatID);
  const shown = (conversation: Conversation) => conversation.days().map(({ messages }) => ids(messages));

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [Conversation, { provide: AlertSoundService, useValue: { stop: () => Promise.resolve() } }],
    });
    phone = new DriverPhone();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('shows at once what is on the phone, by its days, and keeps to it when the refresh fails', async () => {
    const justAfterMidnight = new Date(2026, 0, 6, 0, 30).toISOString();
    phone.deviceStore.setChatMessages([message(3, { time: justAfterMidnight }), message(2), message(1)]);
    const conversation = open();
    expect(conversation.days()).toMatchObject([{ date: '2026-01-05' }, { date: '2026-01-06' }]);
    await wait(0);
    expect(conversation.isOutdated()).toBe(true);
    expect(shown(conversation)).toEqual([[1, 2], [3]]);
    expect(conversation.newMessages()).toEqual([]);
  });

  it('holds new messages apart until they are seen', async () => {
    phone.replies['driverRetrieve'] = { chat: [message(2), message(1)] };
    const conversation = open();
    await wait(0);
    TestBed.inject(ChatMessagesService).cacheMessages([message(3)]);
    expect([shown(conversation), ids(conversation.newMessages())]).toEqual([[[1, 2]], [3]]);
    conversation.markAsSeen();
    expect([shown(conversation), ids(conversation.newMessages())]).toEqual([[[1, 2, 3]], []]);
  });

  it('goes further back, and leaves the newest on the phone', async () => {
    phone.replies['driverRetrieve'] = { chat: [message(9), message(8)] };
    const conversation = open();
    await wait(0);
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
    TestBed.resetTestingModule();
    expect(ids(chatMessages.value ?? [])).toEqual([9, 8, 7, 6]);
  });
});
