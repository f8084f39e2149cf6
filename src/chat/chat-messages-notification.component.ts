import { Component, computed, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppRoute } from '../app/routing/app-route';
import { BroadcastModalController } from '../broadcasts/broadcast-modal.controller';
import type { JobProgression } from '../jobs/model/job-record';
import { CalendarTimePipe } from '../ui/calendar-time.pipe';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { ChatMessagesService } from './chat-messages.service';
import type { ChatMessage } from './model/chat-message';
import { OperatorNamesService } from './operator-names.service';

/** What the driver has not read yet, for whoever shows it over a page: first the broadcasts, then the chat mail. */
@Component({
  selector: 'app-chat-messages-modal',
  imports: [CalendarTimePipe, SvgIconComponent, TranslatePipe],
  templateUrl: './chat-messages-notification.component.html',
  styleUrl: './chat-messages-notification.component.css',
  host: { '(click)': 'backgroundTapped.emit()' },
})
export class ChatMessagesNotificationComponent {
  private readonly chat = inject(ChatMessagesService);
  private readonly sounds = inject(AlertSoundService);
  private readonly navigation = inject(NavController);
  private readonly unreadChats = toSignal(this.chat.unreadMessages, { requireSync: true });

  /** The job whose page it lies over, for the page of the conversation. */
  readonly jobId = input<number>();
  readonly jobProgression = input<JobProgression>();
  /** The driver has chosen something, or nothing: after every tap the list has done its work. */
  readonly backgroundTapped = output();

  protected readonly broadcastList = inject(BroadcastModalController);
  protected readonly broadcasts = toSignal(this.broadcastList.messages, { requireSync: true });
  /** The oldest first. */
  protected readonly chats = computed(() => [...this.unreadChats()].reverse());
  protected readonly isEmpty = computed(() => this.broadcasts().length + this.chats().length === 0);
  protected readonly showOperator = toSignal(inject(OperatorNamesService).areShown, { initialValue: false });

  protected async openConversation(message?: ChatMessage): Promise<void> {
    if (message) {
      this.chat.markMessagesAsRead([message]);
    }
    await this.navigation.navigateForward(AppRoute.Dispatch, {
      queryParams: { jobId: this.jobId(), jobStatus: this.jobProgression() },
    });
  }

  protected onMarkAllRead(): void {
    this.broadcastList.clearAllMsgs();
    this.chat.markMessagesAsRead();
    void this.sounds.stop('chatAlertSound');
  }
}
