import { inject, Injectable } from '@angular/core';

import { AlertTexts } from '../app/alerts/alert-texts.service';
import { ErrorCode } from '../app/alerts/error-code';
import { ChatDraftService } from '../chat/chat-draft.service';
import { ChatMessagesService } from '../chat/chat-messages.service';
import { ChatSenderService } from '../chat/chat-sender.service';
import type { ChatMessage } from '../chat/model/chat-message';
import { ReportMessageService } from '../chat/report-message.service';
import { LoggingService } from '../logging/logging.service';
import { defaultSpeechOptions, SpeechSteps } from '../speech/model/speech-steps';
import type { DictationEnd } from '../speech/speech-recognition.component';
import { SpeechRecognitionController } from '../speech/speech-recognition.controller';
import { TextToSpeechService } from '../speech/text-to-speech.service';

interface Reply {
  readonly messages: readonly ChatMessage[];
  /** Whether to ask first if the driver wants to reply at all. */
  readonly shouldAsk?: boolean;
  /** Closes the popup of the messages and has it fall silent. */
  readonly close: (role?: string) => Promise<void>;
}

const stepsAlone = defaultSpeechOptions.steps.filter((step) => step !== SpeechSteps.ASK_FOR_START);

/** Sends what the driver dictates in answer to messages, and says how that went: the driver's eyes are on the road. */
@Injectable({ providedIn: 'root' })
export class DictatedReplyService {
  private readonly logger = inject(LoggingService).getLogger('DictatedReplyService');
  private readonly recognition = inject(SpeechRecognitionController);
  private readonly speech = inject(TextToSpeechService);
  private readonly chat = inject(ChatMessagesService);
  private readonly sender = inject(ChatSenderService);
  private readonly reports = inject(ReportMessageService);
  private readonly drafts = inject(ChatDraftService);
  private readonly texts = inject(AlertTexts);

  /** Never fails. */
  async reply({ messages, shouldAsk, close }: Reply): Promise<void> {
    try {
      const dialog = await this.recognition.open(shouldAsk ? {} : { steps: stepsAlone });
      const { role, data } = await dialog.onDidDismiss();
      await close(role);
      if (role === 'confirm') {
        this.chat.markMessagesAsRead(messages);
        await this.send(data as string);
      } else if ((data as DictationEnd | undefined)?.source === SpeechSteps.ASK_CONFIRM) {
        await this.say('speechRecognition.sendCancelled');
      }
    } catch (error) {
      this.logger.error('handleSpeechRecognition', error);
    }
  }

  private async send(text: string): Promise<void> {
    try {
      await this.sender.send(text);
    } catch (error) {
      this.logger.error('handleSpeechRecognition', error);
      this.drafts.add(text);
      // The dispatch server may be in reach all the same.
      this.reports.send(text).catch(() => undefined);
      await this.say(ErrorCode.MESSAGE_NOT_SENT.message);
      return;
    }
    await this.say('speechRecognition.sendComplete');
  }

  private async say(key: string): Promise<void> {
    await this.speech.speakText(this.texts.plain(key));
  }
}
