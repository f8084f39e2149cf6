import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { concatMap, EMPTY, filter, map, Observable, scan, skip, Subject, switchMap } from 'rxjs';

import { AlertTexts } from '../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import type { TopDialog } from '../app/alerts/top-layer.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LoggingService } from '../logging/logging.service';
import { ChatMessagesService } from '../chat/chat-messages.service';
import { ChatSenderService } from '../chat/chat-sender.service';
import { ConversationSightService } from '../chat/conversation-sight.service';
import type { ChatMessage } from '../chat/model/chat-message';
import { latestChatId } from '../chat/model/chat-list';
import { OperatorNamesService } from '../chat/operator-names.service';
import { SpeechRecognitionController } from '../speech/speech-recognition.controller';
import { TextToSpeechService } from '../speech/text-to-speech.service';
import { firstValue } from '../ui/streams';
import { DictatedReplyService } from './dictated-reply.service';
import { MessageNoticeService } from './message-notice.service';
import { ungroupMessagesWithOptions } from './model/message-groups';
import { TimedMessageController } from './timed-message.controller';

interface News {
  /** The latest message so far; null until there was a first look. */
  readonly last: number | null;
  readonly messages: readonly ChatMessage[];
}

interface Announcement {
  readonly messages: readonly ChatMessage[];
  /** The driver has heard them while another app was on the screen. */
  readonly wasHeard: boolean;
}

/**
 * Lets no new message of the control centre go unnoticed: it is heard, and shown above whatever the driver is doing, or
 * by the phone while another app is on the screen. With the conversation before his eyes, the driver sees it anyway.
 */
@Injectable({ providedIn: 'root' })
export class ChatAnnouncementService {
  private readonly logger = inject(LoggingService).getLogger('ChatAnnouncementService');
  private readonly chat = inject(ChatMessagesService);
  private readonly sender = inject(ChatSenderService);
  private readonly dictation = inject(DictatedReplyService);
  private readonly recognition = inject(SpeechRecognitionController);
  private readonly speech = inject(TextToSpeechService);
  private readonly sounds = inject(AlertSoundService);
  private readonly notices = inject(MessageNoticeService);
  private readonly popups = inject(TimedMessageController);
  private readonly operatorNames = inject(OperatorNamesService);
  private readonly errors = inject(ErrorAlertController);
  private readonly texts = inject(AlertTexts);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly preferences = inject(DeviceStoreService).devicePreferences;
  private readonly isInSight = inject(ConversationSightService).isInSight;
  private readonly destroyed = inject(DestroyRef);

  /** One popup after another. */
  private readonly announcements = new Subject<Announcement>();
  /** What came while another app was on the screen. */
  private missed: ChatMessage[] = [];

  onReady(): void {
    this.announcements
      .pipe(
        concatMap((announcement) =>
          this.announce(announcement).catch((error: unknown) => this.logger.error('onReady', error)),
        ),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
    this.chat.login
      .pipe(
        switchMap((owner) => (owner ? this.newMessages() : EMPTY)),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe((messages) => this.onNewMessages(messages));
    this.inBackground
      .pipe(
        skip(1),
        filter((isBehind) => !isBehind),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe(() => this.onReturn());
  }

  /** Those that come from now on, oldest first. What is unread at login is no news. */
  private newMessages(): Observable<readonly ChatMessage[]> {
    return this.chat.unreadMessages.pipe(
      scan(
        ({ last }: News, unread): News => ({
          last: Math.max(last ?? 0, latestChatId(unread)),
          messages: last === null ? [] : unread.filter(({ chatID }) => chatID > last).reverse(),
        }),
        { last: null, messages: [] },
      ),
      map(({ messages }) => messages),
      filter(({ length }) => length > 0),
    );
  }

  private onNewMessages(messages: readonly ChatMessage[]): void {
    if (this.inBackground.value) {
      messages.forEach(({ text }) => this.notices.show(text, 'chatAlertSound'));
      void this.call(messages);
      this.missed.push(...messages);
    } else {
      this.queue(messages, false);
    }
  }

  private onReturn(): void {
    const missed = this.missed;
    this.missed = [];
    this.queue(missed, true);
  }

  private queue(messages: readonly ChatMessage[], wasHeard: boolean): void {
    ungroupMessagesWithOptions(messages).forEach((group) =>
      this.announcements.next({ messages: group, wasHeard }),
    );
  }

  /** Much may have happened until it is the turn of these. */
  private async announce({ messages: group, wasHeard }: Announcement): Promise<void> {
    const unread = new Set((await firstValue(this.chat.unreadMessages)).map(({ chatID }) => chatID));
    const messages = group.filter(({ chatID }) => unread.has(chatID));
    if (messages.length === 0 || this.isInSight()) {
      return;
    }
    if (this.inBackground.value) {
      if (wasHeard) {
        this.missed.push(...messages);
      } else {
        this.onNewMessages(messages);
      }
      return;
    }
    const isAuto = !wasHeard && (await this.isAutoDictationReplyEnabled());
    const popup = await this.show(messages, isAuto);
    const heard = wasHeard ? undefined : this.call(messages);
    let isOpen = true;
    const closed = popup.onDidDismiss().then(async ({ role }) => {
      isOpen = false;
      if (role === 'confirm' || role === 'reply') {
        this.chat.markMessagesAsRead(messages);
      }
      await Promise.all([this.sounds.stop('chatAlertSound'), this.speech.clearAllSpeech()]);
      return role;
    });
    const close = async (role?: string) => {
      void popup.dismiss(undefined, role);
      await closed;
    };
    if (isAuto) {
      // Closing the popup falls silent, and so ends both.
      await Promise.race([closed, heard]);
    }
    if (!isAuto || !isOpen) {
      if ((await closed) === 'mic') {
        await this.dictation.reply({ messages, close });
      }
    } else if (!this.inBackground.value) {
      await this.dictation.reply({ messages, close, shouldAsk: true });
    }
  }

  private async show(messages: readonly ChatMessage[], isAuto: boolean): Promise<TopDialog> {
    const [hasNames, canDictate] = await Promise.all([
      this.operatorNames.areShownNow(),
      this.recognition.isAvailable(),
    ]);
    return this.popups.present(
      messages.map(({ chatID, text, options, operator }) => ({
        chatId: chatID,
        text,
        options,
        sender: hasNames ? operator : null,
        shouldAutoDismiss: !isAuto,
      })),
      {
        showMic: !isAuto && canDictate,
        onOptionSelected: async (chatId, option) => {
          try {
            const question = messages.find(({ chatID }) => chatID === chatId);
            await (question && this.sender.answer(question, option));
          } catch (error) {
            void this.errors.showToast(ErrorCode.MESSAGE_NOT_SENT);
            throw error;
          }
        },
      },
    );
  }

  private async isAutoDictationReplyEnabled(): Promise<boolean> {
    return (
      !!this.preferences.value?.autoDictationReply &&
      this.speech.shouldSpeakText &&
      (await this.recognition.isAvailable())
    );
  }

  /** Resolves when the driver has heard it all. */
  private async call(messages: readonly ChatMessage[]): Promise<void> {
    if (!this.speech.shouldSpeakText) {
      await this.sounds.play('chatAlertSound');
      return;
    }
    const count = messages.length;
    const prefix = count === 1 ? 'messages.speakTextPrefix' : 'messages.speakTextPrefix_plural';
    const texts = [this.texts.plain({ key: prefix, params: { count } }), ...messages.map(({ text }) => text)];
    await Promise.all(texts.filter(Boolean).map((text) => this.speech.speakText(text)));
  }
}
