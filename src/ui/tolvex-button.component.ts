import { Component, input } from '@angular/core';

/**
 * The full-width button of a form page. The page binds the tap to the element itself, and its handler checks
 * the form: a tap on a button that looks disabled still arrives there, and can say what is missing.
 */
@Component({
  selector: 'tolvex-button',
  template: `
    <button
      [type]="type()"
      [class]="buttonStyle()"
      [class.large]="buttonSize() === 'large'"
      [attr.aria-disabled]="disableBtn()"
    >
      <ng-content />
    </button>
  `,
  styles: `
    :host {
      display: block;
      margin-block: 10px;
    }

    button {
      display: block;
      width: 100%;
      min-height: var(--app-touch);
      padding: 6px var(--app-space-5);
      border: 2px solid transparent;
      border-radius: var(--app-radius-button);
      background: var(--ion-color-secondary);
      color: var(--ion-color-secondary-contrast);
      font: inherit;
      font-weight: 700;
      line-height: 1.25;
      transition: 0.3s;
      transition-property: background-color, border-color, color;
    }

    .large {
      min-height: var(--app-action);
    }

    .dark.large {
      font-size: var(--app-text-l);
    }

    .dark,
    .outline:active {
      background: var(--ion-color-primary);
      color: var(--ion-color-primary-contrast);
    }

    .outline {
      border-color: var(--ion-color-primary);
      background: transparent;
      color: var(--ion-color-primary);
    }

    [aria-disabled='true'] {
      border-color: transparent;
      background: var(--app-sunken);
      color: var(--app-muted);
      pointer-events: none;
    }
  `,
})
export class TolvexButtonComponent {
  readonly type = input<'button' | 'submit'>('button');
  /** "dark" for the page's next action, "outline" for the other way on. */
  readonly buttonStyle = input<'dark' | 'outline'>();
  readonly buttonSize = input<'large'>();
  readonly disableBtn = input(false);
}
