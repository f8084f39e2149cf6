import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../app/state/app-state.service';
import type { DriverAndFleet } from '../app/state/per-driver-and-fleet';
import { MailMessageService } from '../broadcasts/mail-message.service';
import { ChatMessagesService, SentMessage } from './chat-messages.service';
import type { ChatMessage } from './model/chat-message';
import { ReportMessageService } from './report-message.service';

/**
 * Says something to the control centre. The chat mail takes it, or it is not said; the dispatch server then gets a copy,
 * as far as it can be reached.
 */
@Injectable({ providedIn: 'root' })
export class ChatSenderService {
  private readonly chat = inject(ChatMessagesService);
  private readonly reports = inject(ReportMessageService);
  private readonly mail = inject(MailMessageService);
  private readonly isSignedOn = inject(AppStateService).isSignedOn;

  /** Gives what the chat mail has taken. */
  async send(text: string): Promise<SentMessage> {
    const { owner } = this.chat;
    const sent = await this.chat.sendMessage(text);
    const { chatID, read, type } = sent;
    const time = new Date().toISOString();
    this.chat.cacheMessages([{ chatID, read, text: sent.text, type, time, hasViewed: true }], owner);
    this.copy(owner, () => this.reports.send(sent.text));
    return sent;
  }

  /** The option counts from 0. */
  async answer(question: ChatMessage, option: number): Promise<void> {
    const { owner } = this.chat;
    const { response, type } = await this.chat.sendResponseOption(question.chatID, option);
    this.chat.cacheMessages([{ ...question, hasViewed: true, response, type }], owner);
    this.copy(owner, () => this.mail.send(question.chatID, option));
  }

  /** The next shift may be another driver's, or for another fleet. */
  private copy(owner: DriverAndFleet | null, send: () => Promise<void>): void {
    if (this.isSignedOn.value && String(owner) === String(this.chat.owner)) {
      // The link logs a failure.
      send().catch(() => undefined);
    }
  }
}
