/*
 * Draws a bar with a back button and a title, which the parent projects into the `h2`. A click is
 * only passed on through `backButtonPressed`: the bar hides nothing itself, so the parent has to
 * act on it. Being sticky, it stays at the top of what scrolls around it.
 */
import { Component, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';

/** The way back to the summary of the job, and what is shown in its place. */
@Component({
  selector: 'app-card-heading',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    <button type="button" [attr.aria-label]="'header.back' | translate" (click)="backButtonPressed.emit()">
      <svg-icon name="arrow-back" />
    </button>
    <h2><ng-content /></h2>
  `,
  styles: `
    :host {
      position: sticky;
      top: 0;
      z-index: 1;
      display: flex;
      gap: var(--app-space-1);
      align-items: center;
      margin-block-end: var(--app-space-3);
      padding: var(--app-space-1) var(--app-space-2);
      border-block-end: 1px solid var(--app-line);
      background: var(--app-surface);
    }

    button {
      min-width: var(--app-touch);
      min-height: var(--app-touch);
      border: 0;
      background: transparent;
      color: inherit;
    }

    h2 {
      margin: 0;
      font-size: var(--app-text-m);
      font-weight: 700;
    }
  `,
})
export class CardHeadingComponent {
  /**
   * Carries no value, as the press is all there is to tell.
   */
  readonly backButtonPressed = output();
}
