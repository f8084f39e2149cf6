import { Component, computed, DestroyRef, ElementRef, inject, input, output, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { ChatDraftService } from './chat-draft.service';
import { OutgoingMessageService } from './outgoing-message.service';

/** Where the driver writes, or chooses from the fleet's ready-made messages. A text stays until it has been sent. */
@Component({
  selector: 'app-message-composer',
  imports: [SvgIconComponent, TranslatePipe],
  templateUrl: './message-composer.component.html',
  styleUrl: './message-composer.component.css',
})
export class MessageComposerComponent {
  private readonly drafts = inject(ChatDraftService);
  private readonly outgoing = inject(OutgoingMessageService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly config = toSignal(inject(AppStateService).driverConfig, { requireSync: true });
  private readonly storedMsgs = toSignal(inject(DeviceStoreService).preDefinedMsgs, { requireSync: true });
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  private readonly destroyed = inject(DestroyRef);

  /** The job with which something is wrong: the next message says what. */
  readonly problemJobId = input<number>();
  readonly sent = output();

  protected readonly message = this.drafts.text;
  protected readonly isSending = this.outgoing.isSending;
  protected readonly preDefinedMsgs = computed(() => this.config()?.mailOptions ?? this.storedMsgs() ?? []);

  protected onInput(): void {
    this.drafts.keep(this.field().nativeElement.value);
  }

  /** Enter sends, on whichever keyboard. */
  protected onBeforeInput(event: InputEvent): void {
    if (event.inputType === 'insertLineBreak') {
      event.preventDefault();
      void this.send();
    }
  }

  protected async send(preDefined?: string): Promise<void> {
    if ((await this.outgoing.send(preDefined, this.problemJobId())) && !this.destroyed.destroyed) {
      this.sent.emit();
    }
  }

  protected async choose(): Promise<void> {
    const chosen = await this.alerts.choose({
      header: 'dispatch.preDefinedMsgPopover.selectFromBelow',
      choices: this.preDefinedMsgs().map((text) => ({ text: { text }, value: text })),
    });
    if (chosen) {
      await this.send(chosen);
    }
  }
}
