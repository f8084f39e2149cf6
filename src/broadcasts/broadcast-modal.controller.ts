import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter } from 'rxjs';

import { AlertTexts } from '../app/alerts/alert-texts.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { MessageNoticeService } from '../announcements/message-notice.service';
import { TimedMessageController } from '../announcements/timed-message.controller';
import { OperatorNamesService } from '../chat/operator-names.service';
import { TextToSpeechService } from '../speech/text-to-speech.service';
import { firstValue, ObservableValue } from '../ui/streams';
import { BroadcastMessage, MailMessageService } from './mail-message.service';

/** Each fleet counts its own broadcasts. */
interface HeldBroadcast extends BroadcastMessage {
  readonly fleetID?: number;
}

/**
 * Holds what the control centre tells all drivers until they have read it. Each broadcast is heard at once, and shown
 * when the driver has seen the one before.
 */
@Injectable({ providedIn: 'root' })
export class BroadcastModalController {
  private readonly mail = inject(MailMessageService);
  private readonly appState = inject(AppStateService);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly notices = inject(MessageNoticeService);
  private readonly sounds = inject(AlertSoundService);
  private readonly speech = inject(TextToSpeechService);
  private readonly operatorNames = inject(OperatorNamesService);
  private readonly popups = inject(TimedMessageController);
  private readonly texts = inject(AlertTexts);
  private readonly destroyed = inject(DestroyRef);

  private readonly unread = new BehaviorSubject<readonly HeldBroadcast[]>([]);
  /** Those that wait for their popup. */
  private readonly waiting: HeldBroadcast[] = [];
  private isShowing = false;
  /** Stands for a number where the control centre gives none. */
  private lastOwnNumber = 0;

  /** What the driver has not dismissed yet, in the order in which it came. */
  readonly messages: ObservableValue<readonly HeldBroadcast[]> = this.unread;

  onReady(): void {
    this.mail.broadcastMessage
      .pipe(
        filter(() => this.appState.isSignedOn.value),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe((message) => this.receive(message));
  }

  /** Shows a broadcast, once the app is on the screen; resolves when the popup is closed. */
  async present(message: HeldBroadcast): Promise<void> {
    const hasName = await this.operatorNames.areShownNow();
    await firstValue(this.inBackground.pipe(filter((isBehind) => !isBehind)));
    const popup = this.popups.present(
      [{ sender: hasName ? message.operator : null, text: message.body, shouldAutoDismiss: true }],
      { title: this.texts.plain('jobNavigation.broadcast.header') },
    );
    const { role } = await popup.onDidDismiss();
    void this.sounds.stop('broadcastAlertSound');
    if (role === 'confirm') {
      this.unread.next(this.unread.value.filter((held) => held !== message));
    }
  }

  clearAllMsgs(): void {
    this.unread.next([]);
  }

  private receive(broadcast: BroadcastMessage): void {
    const message = {
      ...broadcast,
      messageNo: broadcast.messageNo || --this.lastOwnNumber,
      fleetID: this.appState.session.value?.fleet?.fleetID,
    };
    const isHeld = this.unread.value.some(
      ({ messageNo, fleetID }) => messageNo === message.messageNo && fleetID === message.fleetID,
    );
    if (isHeld) {
      return;
    }
    this.unread.next([...this.unread.value, message]);
    this.waiting.push(message);
    void this.showWaiting();
    this.announce(message.body);
  }

  private announce(text: string): void {
    if (this.inBackground.value) {
      const title = this.texts.plain('messages.newMessageReceived');
      this.notices.show(text, 'broadcastAlertSound', title);
    }
    if (!this.speech.shouldSpeakText) {
      void this.sounds.play('broadcastAlertSound');
    } else if (text) {
      void this.speech.speakText(text);
    }
  }

  private async showWaiting(): Promise<void> {
    if (this.isShowing) {
      return;
    }
    this.isShowing = true;
    for (let next; (next = this.waiting.shift());) {
      // The driver may have read it in the list meanwhile.
      if (this.unread.value.includes(next)) {
        await this.present(next);
      }
    }
    this.isShowing = false;
  }
}
