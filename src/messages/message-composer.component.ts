/*
 * Sends what the driver has typed, or a ready-made message picked from a list, and tells the
 * parent once it has gone. Typed text is held by the draft service and read back from there when
 * it is sent. Both ways meet in one sending step, which turns further messages away until the
 * answer has been dealt with or 10 seconds have passed.
 */
import { Component, computed, ElementRef, inject, output, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LoggingService } from '../logging/logging.service';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { ChatDraftService } from './chat-draft.service';
import { ChatSenderService } from './chat-sender.service';

/** How long an answer keeps the driver from sending more, in milliseconds. */
const lockTime = 10_000;

/** Where the driver writes, or chooses from the fleet's ready-made messages. A text stays until it has been sent. */
@Component({
  selector: 'app-message-composer',
  imports: [SvgIconComponent, TranslatePipe],
  templateUrl: './message-composer.component.html',
  styleUrl: './message-composer.component.css',
})
export class MessageComposerComponent {
  private readonly logger = inject(LoggingService).getLogger('MessageComposerComponent');
  private readonly drafts = inject(ChatDraftService);
  private readonly sender = inject(ChatSenderService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly config = toSignal(inject(AppStateService).driverConfig, { requireSync: true });
  private readonly storedMsgs = toSignal(inject(DeviceStoreService).preDefinedMsgs, { requireSync: true });
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  /** Stands for the message that is on its way; a late answer to another one doesn't end it. */
  private readonly sending = signal<symbol | null>(null);

  readonly sent = output<string>();

  protected readonly message = this.drafts.text;
  protected readonly isSending = computed(() => this.sending() !== null);
  /**
   * An empty list from the fleet counts as a list: the stored messages step in just for null or
   * undefined.
   */
  protected readonly preDefinedMsgs = computed(() => this.config()?.mailOptions ?? this.storedMsgs() ?? []);

  protected onInput(): void {
    this.drafts.keep(this.field().nativeElement.value);
  }

  /** Enter sends, on whichever keyboard. */
  protected onBeforeInput(event: InputEvent): void {
    // Without this the textarea would add a newline to the text. Pasted line breaks arrive with
    // another input type and stay in.
    if (event.inputType === 'insertLineBreak') {
      event.preventDefault();
      void this.send();
    }
  }

  protected async send(preDefined?: string): Promise<void> {
    const typed = this.message();
    const text = preDefined ?? typed.trim();
    if (this.isSending() || !text) {
      return;
    }
    const own = Symbol('message');
    // Frees the lock if it still belongs to this message. Say A starts at 0 s and loses the lock
    // at 10 s, and B starts at 12 s: when A's answer comes at 15 s, the signal holds B's symbol
    // and stays as it is.
    const release = () => this.sending.update((current) => (current === own ? null : current));
    const lock = setTimeout(release, lockTime);
    this.sending.set(own);
    try {
      await this.sender.send(text);
      // Compared with the untrimmed text, since that is what the draft holds: " Hi " goes out as
      // "Hi" but is looked for as " Hi ". If the driver has written on meanwhile, the draft stays,
      // and a ready-made message leaves it alone too.
      if (preDefined === undefined && this.message() === typed) {
        this.drafts.keep('');
      }
      this.sent.emit(text);
    } catch (error) {
      this.logger.warn('send', error);
      await this.errors.showToast(ErrorCode.MESSAGE_NOT_SENT);
    } finally {
      clearTimeout(lock);
      release();
    }
  }

  protected async choose(): Promise<void> {
    const chosen = await this.alerts.choose({
      header: 'dispatch.preDefinedMsgPopover.selectFromBelow',
      choices: this.preDefinedMsgs().map((text) => ({ text: { text }, value: text })),
      closesOnJobOffer: true,
    });
    if (chosen) {
      await this.send(chosen);
    }
  }
}
