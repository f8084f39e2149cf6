/*
 * Puts a mail button with an unread badge on the page and, while `isActive` is true, the messages
 * over it. That one signal also sets `aria-expanded`, by which the styles hold off taps on the
 * button for the first 0.4 s. The messages are created at each opening and destroyed at each
 * closing, so state kept in their component does not last.
 */
import { Component, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { UnreadBadgeComponent } from '../app/header/unread-badge.component';
import { ChatMessagesNotificationComponent } from '../chat/chat-messages-notification.component';
import type { JobProgression } from '../jobs/model/job-record';
import { SvgIconComponent } from '../ui/svg-icon.component';

/** Shows over the page of the job what the control centre has written. */
@Component({
  selector: 'app-mail-button',
  imports: [ChatMessagesNotificationComponent, SvgIconComponent, TranslatePipe, UnreadBadgeComponent],
  template: `
    <button
      type="button"
      [attr.aria-expanded]="isActive()"
      [attr.aria-label]="'components.hamburger.messages' | translate"
      (click)="backdropTapped()"
    >
      <svg-icon name="mail" size="large" />
      <app-unread-badge />
    </button>
    @if (isActive()) {
      <app-chat-messages-modal
        [jobId]="jobId()"
        [jobProgression]="jobProgression()"
        (backgroundTapped)="backdropTapped()"
      />
    }
  `,
  styleUrl: './job-button.css',
  styles: `
    app-unread-badge {
      position: absolute;
      top: -4px;
      inset-inline-end: -4px;
    }

    /* It dims the whole page but SOS, and takes every tap there. The list lies below SOS, in reach of the thumb. */
    app-chat-messages-modal {
      position: fixed;
      z-index: 20;
      inset: 0;
      box-sizing: border-box;
      max-width: none;
      justify-content: flex-end;
      padding: 55vh max(var(--app-space-4), calc((100% - 400px) / 2))
        calc(var(--ion-safe-area-bottom, 0px) + var(--app-space-4));
      background: rgb(0 0 0 / 50%);
    }

    /* On a phone that lies on its side, SOS is beside it. */
    @media (max-height: 480px) and (orientation: landscape) {
      app-chat-messages-modal {
        padding-block-start: var(--app-space-4);
      }
    }

    /* It comes up under the finger: the second of two quick taps must neither open nor close anything. */
    button[aria-expanded='true'],
    app-chat-messages-modal {
      animation: settle 0.4s;
    }

    @keyframes settle {
      from,
      to {
        pointer-events: none;
      }
    }
  `,
  host: { '(keydown.escape)': 'isActive.set(false)' },
})
export class MailButtonComponent {
  /**
   * This and the progression may stay undefined; both are handed on to the messages as they are.
   */
  readonly jobId = input<number>();
  readonly jobProgression = input<JobProgression>();

  /** The messages lie over the page. */
  protected readonly isActive = signal(false);

  /**
   * Serves the button and the backdrop alike: the same toggle opens from the one and closes from
   * the other. Escape sets the signal to false instead, so that pressing it with nothing open does
   * not bring the messages up.
   */
  protected backdropTapped(): void {
    this.isActive.update((isActive) => !isActive);
  }
}
