import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, throwError } from 'rxjs';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { FakeTopLayer } from '../app/alerts/testing/fake-top-layer';
import { TopLayerService } from '../app/alerts/top-layer.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { ChatMessagesService } from '../chat/chat-messages.service';
import { ConversationSightService } from '../chat/conversation-sight.service';
import { ChatMessage, ChatMsgType } from '../chat/model/chat-message';
import { LocalNotices } from '../platform/local-notices';
import { SpeechInput } from '../platform/speech-input';
import { SpeechOutput } from '../platform/speech-output';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { firstValue } from '../ui/streams';
import { ChatAnnouncementService } from './chat-announcement.service';
import type { TimedMessage } from './model/timed-message';
import type { TimedMessageOptions } from './timed-message-modal.component';

const message = (chatID: number, options?: readonly string[]): ChatMessage => ({
  chatID,
  text: `Text ${String(chatID)}`,
  type: options ? ChatMsgType.withOptions : ChatMsgType.fromAdmin,
  read: false,
  options,
});

describe('ChatAnnouncementService', () => {
  let phone: DriverPhone;
  let popups: FakeTopLayer;
  let inBackground: BehaviorSubject<boolean | null>;
  let said: string[];
  let canDictate: boolean;
  const sounds = {
    play: vi.fn(() => Promise.resolve()),
    stop: vi.fn(() => Promise.resolve()),
    getPath: () => false,
  };
  const notices = { show: vi.fn(() => Promise.resolve()) };
  const errors = { showToast: vi.fn(() => Promise.resolve()) };

  const receive = async (...messages: ChatMessage[]) => {
    TestBed.inject(ChatMessagesService).cacheMessages(messages);
    await wait(1000);
  };
  const shown = () =>
    popups.open.map(({ inputs }) => (inputs['message'] as TimedMessage[]).map(({ chatId }) => chatId));
  const kept = () => firstValue(TestBed.inject(ChatMessagesService).messages);
  const unread = async () => (await kept())?.filter(({ hasViewed }) => !hasViewed).length;
  const close = async (role: string, data?: unknown) => {
    await popups.open.at(-1)?.dismiss(data, role);
    await wait(1000);
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'info').mockReturnValue();
    said = [];
    canDictate = false;
    popups = new FakeTopLayer();
    inBackground = new BehaviorSubject<boolean | null>(false);
    TestBed.configureTestingModule({
      providers: [
        { provide: TopLayerService, useValue: popups },
        { provide: AlertSoundService, useValue: sounds },
        { provide: LocalNotices, useValue: notices },
        { provide: ErrorAlertController, useValue: errors },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        {
          provide: SpeechInput,
          useValue: {
            isAvailable: () => Promise.resolve(canDictate),
            isAllowed: () => Promise.resolve(true),
          },
        },
        {
          provide: SpeechOutput,
          useValue: {
            speak: (text: string) => Promise.resolve(void said.push(text)),
            stop: () => Promise.resolve(),
          },
        },
      ],
    });
    phone = new DriverPhone();
    phone.replies['driverSend'] = { chatID: 99, text: 'Sent', type: ChatMsgType.fromDriver, read: true };
    await phone.signOn();
    await phone.receive('=CFG{"SSTD":true}');
    phone.deviceStore.setChatMessages([message(3), message(2), message(1)]);
    TestBed.inject(ChatAnnouncementService).onReady();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('announces only what comes from now on, questions alone, and one after another', async () => {
    expect(shown()).toEqual([]);
    await receive(message(7), message(6, ['Yes']), message(5), message(4));
    expect(shown()).toEqual([[4, 5]]);
    await close('confirm');
    expect(shown()).toEqual([[6]]);
    await close('timeout');
    expect(shown()).toEqual([[7]]);
    expect(sounds.play).toHaveBeenCalledTimes(3);
    await close('backdrop');
    expect(await unread()).toBe(5);
  });

  it('speaks the messages to a driver who wants that', async () => {
    phone.deviceStore.setDevicePreferences({ textToSpeechEnabled: true } as never);
    await receive(message(5), message(4));
    await wait(3000);
    expect(said).toEqual(['2 new messages', 'Text 4', 'Text 5']);
    expect(sounds.play).not.toHaveBeenCalled();
  });

  it('keeps quiet where the driver sees the conversation, and not where an offer covers it', async () => {
    TestBed.inject(ConversationSightService).isPageOpen.set(true);
    await receive(message(4));
    expect([shown(), sounds.play.mock.calls]).toEqual([[], []]);
    phone.appState.setIsOnJobOffer(7);
    await receive(message(5));
    expect([shown(), sounds.play.mock.calls]).toEqual([[[5]], [['chatAlertSound']]]);
  });

  it('gives a notice while another app is on the screen, and the popup on return', async () => {
    inBackground.next(true);
    await receive(message(5), message(4));
    expect(notices.show).toHaveBeenCalledTimes(2);
    expect(shown()).toEqual([]);
    inBackground.next(false);
    await wait(1000);
    expect(shown()).toEqual([[4, 5]]);
    expect(sounds.play).toHaveBeenCalledOnce();
  });

  it('gives a notice of a message that still waited for its popup when the driver left', async () => {
    await receive(message(4));
    await receive(message(5));
    inBackground.next(true);
    await close('timeout');
    expect(notices.show).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text: 'Text 5' }));
    inBackground.next(false);
    await wait(1000);
    expect(shown()).toEqual([[5]]);
  });

  it('sends the chosen answer, and says when that fails', async () => {
    await receive(message(4, ['Yes', 'No']));
    const { onOptionSelected } = popups.open[0].inputs['opts'] as TimedMessageOptions;
    await expect(onOptionSelected?.(4, 1)).rejects.toThrow('driverRespond');
    expect(errors.showToast).toHaveBeenCalledExactlyOnceWith(ErrorCode.MESSAGE_NOT_SENT);

    phone.replies['driverRespond'] = { chatID: 4, type: ChatMsgType.withResponse, response: 'No' };
    await onOptionSelected?.(4, 1);
    await wait(0);
    expect(phone.sent('MR')).toEqual([expect.objectContaining({ MN: '4', ON: '1' })]);
    expect((await kept())?.[0]).toMatchObject({ response: 'No', hasViewed: true });
  });

  describe('with a driver who dictates', () => {
    beforeEach(() => {
      canDictate = true;
      phone.deviceStore.setDevicePreferences({
        textToSpeechEnabled: true,
        autoDictationReply: true,
      } as never);
    });

    it('sends the reply, and says so', async () => {
      await receive(message(4));
      await wait(2000);
      expect(popups.open).toHaveLength(2);
      await close('confirm', 'On my way');
      expect(phone.post).toHaveBeenCalledWith('driverSend', { text: 'On my way', despatchGroupID: 4 });
      expect(said.at(-1)).toBe('Your message has been sent');
      expect([shown(), await unread()]).toEqual([[], 3]);
    });

    it('asks nothing after a "Dismiss" while the message is read out', async () => {
      await receive(message(4));
      expect(said).toEqual(['New message']);
      await close('confirm');
      await wait(10_000);
      expect([shown(), await unread()]).toEqual([[], 3]);
      expect(said).toHaveLength(1);
    });

    it('says when the reply could not be sent, and keeps it', async () => {
      phone.post.mockImplementation((verb) => throwError(() => new Error(verb)));
      await receive(message(4));
      await wait(2000);
      await close('confirm', 'On my way');
      expect(said.at(-1)).toBe('Message not sent. Please try again');
    });

    it('shows the next message although the dictation cannot open', async () => {
      await receive(message(5, ['Yes']), message(4));
      canDictate = false;
      await wait(5000);
      expect(shown()).toEqual([[4], [5]]);
    });
  });
});
