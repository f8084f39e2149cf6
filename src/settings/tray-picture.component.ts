/*
 * Draws a phone's outline as a plain SVG that depends on two inputs alone. isOpen chooses between
 * a tall tray with lines of text and a low one with more round buttons above it; together with
 * isLocked it also decides whether the tray has a handle. Colours come from the app's CSS
 * variables, so the picture follows the theme.
 */
import { Component, input } from '@angular/core';

/** The job's page in small, with its tray open or closed. */
@Component({
  selector: 'app-tray-picture',
  template: `
    <svg viewBox="0 0 100 180">
      <rect class="phone" x="2" y="2" width="96" height="176" rx="12" />
      @if (isOpen()) {
        <circle cx="26" cy="28" r="8" />
        <circle cx="50" cy="28" r="8" />
        <circle cx="74" cy="28" r="8" />
        <path
          class="tray"
          d="M4 60a8 8 0 0 1 8-8h76a8 8 0 0 1 8 8v106a10 10 0 0 1-10 10H14a10 10 0 0 1-10-10z"
        />
        <rect class="problem" x="70" y="66" width="18" height="9" rx="4.5" />
        <path class="text" d="M14 70h40M14 84h52M14 98h44M14 112h50" />
      } @else {
        <circle cx="18" cy="20" r="8" />
        <circle cx="82" cy="20" r="8" />
        <circle cx="18" cy="42" r="8" />
        <path
          class="tray"
          d="M4 138a8 8 0 0 1 8-8h76a8 8 0 0 1 8 8v28a10 10 0 0 1-10 10H14a10 10 0 0 1-10-10z"
        />
      }
      @if (!isOpen() || !isLocked()) {
        <rect class="handle" x="40" [attr.y]="isOpen() ? 56 : 134" width="20" height="3" rx="1.5" />
      }
      <rect class="action" x="12" y="152" width="76" height="16" rx="8" />
    </svg>
  `,
  styles: `
    svg {
      display: block;
      width: 100%;
      max-height: 42vh;
    }

    .phone {
      fill: var(--app-sunken);
      stroke: var(--app-outline);
      stroke-width: 2;
    }

    circle,
    .tray {
      fill: var(--app-surface);
      stroke: var(--app-line);
    }

    .text {
      stroke: var(--app-line);
      stroke-linecap: round;
      stroke-width: 4;
    }

    .problem {
      fill: none;
      stroke: var(--ion-color-danger);
      stroke-width: 1.5;
    }

    .handle {
      fill: var(--app-outline);
    }

    .action {
      fill: var(--ion-color-primary);
    }
  `,
})
export class TrayPictureComponent {
  /**
   * Moves the tray's upper edge and the handle together. The edge is at 60 - 8 = 52 when open and
   * 138 - 8 = 130 when closed, and the handle sits 4 below, at 56 or 134. Change a path and its
   * handle has to follow.
   */
  readonly isOpen = input.required<boolean>();
  /** Then there is nothing to drag it by. */
  readonly isLocked = input.required<boolean>();
}
