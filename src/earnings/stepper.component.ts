/*
 * Shows a text between a button for back and one for forward, and tells the parent about presses.
 * It keeps no position of its own: the parent answers an output by passing in a new text and new
 * limits.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';

/** Leads from one stretch of time to the one before or after. */
@Component({
  selector: 'app-stepper',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    <button
      type="button"
      [disabled]="!canGoBack()"
      [attr.aria-label]="'statistics.earlier' | translate"
      (click)="back.emit()"
    >
      <svg-icon name="arrow-back" />
    </button>
    @if (canShowNewest()) {
      <button type="button" class="text" (click)="newest.emit()">{{ text() }}</button>
    } @else {
      <span class="text" aria-live="polite">{{ text() }}</span>
    }
    <button
      type="button"
      [disabled]="!canGoForward()"
      [attr.aria-label]="'statistics.later' | translate"
      (click)="forward.emit()"
    >
      <svg-icon name="arrow-forward" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      min-height: calc(56px * var(--app-scale));
      border-block-end: 1px solid var(--app-line);
      background: var(--app-surface);
    }

    button {
      display: grid;
      place-items: center;
      min-width: calc(56px * var(--app-scale));
      min-height: calc(55px * var(--app-scale));
      background: none;
      color: var(--ion-color-primary);
      font: inherit;
    }

    button:active {
      background: var(--app-sunken);
    }

    button:disabled {
      color: var(--app-outline);
      opacity: 0.5;
    }

    .text {
      flex: 1;
      min-width: 0;
      padding-block: var(--app-space-2);
      color: var(--app-text);
      font-size: var(--app-text-l);
      font-weight: 700;
      line-height: 1.25;
      text-align: center;
      text-wrap: balance;
    }
  `,
})
export class StepperComponent {
  readonly text = input.required<string>();
  /**
   * Open unless the parent says otherwise; at false the button is disabled and emits nothing.
   * Unlike canShowNewest, the two limits have no transform and need a real boolean, not a bare
   * attribute.
   */
  readonly canGoBack = input(true);
  readonly canGoForward = input(true);
  /** Makes the text a button that leads to the newest. */
  readonly canShowNewest = input(false, { transform: booleanAttribute });
  /**
   * The outputs carry no value, so the parent must know from where it steps.
   */
  readonly back = output();
  readonly forward = output();
  /**
   * Comes only while canShowNewest is true, since the text is otherwise a plain span without a
   * click handler.
   */
  readonly newest = output();
}
