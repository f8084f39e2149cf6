/*
 * Shows the conversation and keeps its state in step with where the driver has scrolled. Scrolling
 * sets isAtEnd, on which the Conversation relies before it marks new messages as read, and starts
 * the search for older ones near the top. When the new messages change, the scroll position is
 * corrected after rendering by the change in height of their block. Query parameters supply the
 * job stage and the job that a problem message concerns; once a message is sent, the view returns
 * to the end and the problem parameter is dropped.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  untracked,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { JobProgression } from '../jobs/model/job-record';
import { ScreenKeyboard } from '../platform/keyboard';
import { CalendarTimePipe } from '../ui/calendar-time.pipe';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { ChatBubbleComponent } from './chat-bubble.component';
import { Conversation } from './conversation';
import { ConversationSightService } from './conversation-sight.service';
import { MessageComposerComponent } from './message-composer.component';
import { OperatorNamesService } from './operator-names.service';

/** This close to the end, in pixels, the driver sees the newest message. */
const nearEnd = 20;
/** This close to the first message, older ones are fetched, so that the driver need not wait for them. */
const nearStart = 300;

/**
 * Any other status finds no entry, and jobStage is then undefined.
 */
const jobStages: Partial<Record<string, string>> = {
  [JobProgression.ACCEPTED]: 'dispatch.flashMessage.accepted',
  [JobProgression.ARRIVED]: 'dispatch.flashMessage.arrived',
  [JobProgression.POB]: 'dispatch.flashMessage.pob',
};

/** The driver's written conversation with the control centre. */
@Component({
  selector: 'app-dispatch-page',
  imports: [
    CalendarTimePipe,
    ChatBubbleComponent,
    CommonHeaderComponent,
    IonProgressBar,
    MessageComposerComponent,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './dispatch.page.html',
  styleUrl: './dispatch.page.css',
  providers: [Conversation],
  host: { class: 'ion-page', '[style.margin-bottom.px]': 'keyboardHeight()' },
})
export class DispatchPage {
  private readonly router = inject(Router);
  private readonly keyboard = inject(ScreenKeyboard);
  private readonly isPageOpen = inject(ConversationSightService).isPageOpen;
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private readonly newBlock = viewChild.required<ElementRef<HTMLElement>>('newBlock');
  private isAtStart = false;
  private newBlockHeight = 0;

  protected readonly conversation = inject(Conversation);
  protected readonly showOperator = toSignal(inject(OperatorNamesService).areShown, { initialValue: false });
  protected readonly keyboardHeight = toSignal(this.keyboard.height);
  protected readonly jobStage = computed(() => jobStages[this.query()?.get('jobStatus') ?? '']);
  protected readonly problemJobId = computed(() =>
    this.query()?.has('problem') ? Number(this.query()?.get('jobId')) : undefined,
  );
  protected readonly showNewMessage = computed(
    () => this.conversation.newMessages().length > 0 && !this.conversation.isAtEnd(),
  );

  constructor() {
    afterRenderEffect(() => {
      // Read only to be tracked, so that the effect runs again when the new messages change.
      // Inside untracked, reading isAtEnd does not make scrolling a trigger too.
      this.conversation.newMessages();
      untracked(() => this.holdView());
    });
    inject(DestroyRef).onDestroy(() => void this.keyboard.hide());
  }

  /**
   * Ionic can keep a page alive beneath another one, so these hooks, not creation and destruction,
   * tell whether it is the current page.
   */
  ionViewWillEnter(): void {
    this.isPageOpen.set(true);
  }

  ionViewWillLeave(): void {
    this.isPageOpen.set(false);
  }

  /** The list is scrolled from its end, where 0 is, so that neither older messages nor the keyboard move it. */
  protected onScroll(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.scroller().nativeElement;
    this.conversation.isAtEnd.set(-scrollTop < nearEnd);
    const wasAtStart = this.isAtStart;
    // scrollTop is 0 at the end and negative above it. With a scrollHeight of 2000, a clientHeight
    // of 600 and a scrollTop of -1200, 200 pixels remain above the view, which is under 300.
    this.isAtStart = scrollHeight - clientHeight + scrollTop < nearStart;
    // Only entering the zone starts a search, not every scroll event within it. After a failed
    // search the driver has to scroll out and back in.
    if (this.isAtStart && !wasAtStart) {
      void this.conversation.searchBack();
    }
  }

  protected showEnd(): void {
    this.scroller().nativeElement.scrollTop = 0;
    // Not left to the scroll event, which comes later, and not at all if the list already stands
    // at 0.
    this.conversation.isAtEnd.set(true);
  }

  /** A driver who is about to answer has read them. */
  protected seeNew(): void {
    if (this.conversation.newMessages().length > 0) {
      this.showEnd();
    }
  }

  protected async onSent(): Promise<void> {
    this.showEnd();
    if (this.problemJobId() !== undefined) {
      // With merge, null removes problem and keeps the other parameters, so the next message is an
      // ordinary one. replaceUrl adds no history entry that would lead back to the problem.
      await this.router.navigate([], {
        queryParams: { problem: null },
        queryParamsHandling: 'merge',
        replaceUrl: true,
      });
    }
  }

  /** New messages that come below what the driver reads would push that up. */
  private holdView(): void {
    const height = this.newBlock().nativeElement.offsetHeight;
    if (!this.conversation.isAtEnd()) {
      // If the block grows from 0 to 40 pixels, a scrollTop of -500 becomes -540 and the same text
      // stays in view. A shrinking block moves it back.
      this.scroller().nativeElement.scrollTop -= height - this.newBlockHeight;
    }
    // Recorded at the end of the list too, or a later correction would include growth that
    // happened there.
    this.newBlockHeight = height;
  }
}
