import { Component, computed, inject, input, signal } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { LoggingService } from '../logging/logging.service';
import { CalendarTimePipe } from '../ui/calendar-time.pipe';
import { ChatSenderService } from './chat-sender.service';
import { ChatMessage, ChatMsgType } from './model/chat-message';

/** One message of the conversation; a question has its answers to tap, or the one that the driver gave. */
@Component({
  selector: 'app-chat-bubble',
  imports: [CalendarTimePipe, IonSpinner],
  templateUrl: './chat-bubble.component.html',
  styleUrl: './chat-bubble.component.css',
  host: { '[class.own]': 'isOwn()' },
})
export class ChatBubbleComponent {
  private readonly logger = inject(LoggingService).getLogger('ChatBubbleComponent');
  private readonly sender = inject(ChatSenderService);
  private readonly errors = inject(ErrorAlertController);

  readonly message = input.required<ChatMessage>();
  readonly showOperator = input(false);

  protected readonly isOwn = computed(() => this.message().type === ChatMsgType.fromDriver);
  protected readonly options = computed(() =>
    this.message().type === ChatMsgType.withOptions ? (this.message().options ?? []) : [],
  );
  protected readonly response = computed(() =>
    this.message().type === ChatMsgType.withResponse ? this.message().response : undefined,
  );
  /** The option that is on its way. */
  protected readonly chosen = signal<number | null>(null);

  protected async answer(option: number): Promise<void> {
    if (this.chosen() !== null) {
      return;
    }
    this.chosen.set(option);
    try {
      await this.sender.answer(this.message(), option);
    } catch (error) {
      this.logger.warn('answer', error);
      await this.errors.showToast(ErrorCode.MESSAGE_NOT_SENT);
    }
    this.chosen.set(null);
  }
}
