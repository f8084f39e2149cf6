import { computed, inject, Injectable, signal } from '@angular/core';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { ReportProblemService } from '../jobrequests/report-problem.service';
import { LoggingService } from '../logging/logging.service';
import { ChatDraftService } from './chat-draft.service';
import { ChatSenderService } from './chat-sender.service';

/** How long an answer keeps the driver from sending more, in milliseconds. */
const lockTime = 10_000;

/** Sends what the driver has written, who need not stay on the page for that. A text is kept until it has been sent. */
@Injectable({ providedIn: 'root' })
export class OutgoingMessageService {
  private readonly logger = inject(LoggingService).getLogger('OutgoingMessageService');
  private readonly drafts = inject(ChatDraftService);
  private readonly sender = inject(ChatSenderService);
  private readonly problems = inject(ReportProblemService);
  private readonly errors = inject(ErrorAlertController);

  /** Stands for the message that is on its way; a late answer to another one doesn't end it. */
  private readonly sending = signal<symbol | null>(null);
  readonly isSending = computed(() => this.sending() !== null);

  /**
   * Sends the draft, or a ready-made text in its place, and gives whether the control centre has got it. A text that
   * says what is wrong with a job is reported for that job, too.
   */
  async send(preDefined?: string, problemJobId?: number): Promise<boolean> {
    const typed = this.drafts.text();
    const text = preDefined ?? typed.trim();
    if (this.isSending() || !text) {
      return false;
    }
    const own = Symbol('message');
    const release = () => this.sending.update((current) => (current === own ? null : current));
    const isProblem = problemJobId !== undefined;
    // Sent again too soon, a problem would be reported twice.
    const lock = isProblem ? undefined : setTimeout(release, lockTime);
    this.sending.set(own);
    try {
      const mail = () => this.sender.send(text);
      await (isProblem ? this.problems.report(problemJobId, text, mail) : mail());
      if (preDefined === undefined && this.drafts.text() === typed) {
        this.drafts.keep('');
      }
      return true;
    } catch (error) {
      this.logger.warn('send', error);
      void this.errors.showToast(ErrorCode.MESSAGE_NOT_SENT);
      return false;
    } finally {
      clearTimeout(lock);
      release();
    }
  }
}
