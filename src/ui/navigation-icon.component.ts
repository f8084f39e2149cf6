import { Component, input } from '@angular/core';

/** How far the driver is with one stop. */
export type NavigationIconName = 'on-route' | 'arrived' | 'final' | 'pending';

/** The small sign of a stop's state, in the style colour `--color` or else the text's. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the widget's established name
  selector: 'navigation-icon',
  template: `
    <svg viewBox="0 0 512 512" aria-hidden="true" [class]="cssClass()">
      @switch (name()) {
        @case ('on-route') {
          <path
            d="M32 78c-18-32 8-56 40-42 120 54 248 54 368 0 32-14 58 10 40 42L284 448c-14 26-42 26-56 0z"
          />
        }
        @case ('final') {
          <circle cx="256" cy="256" r="165" stroke-width="175" />
        }
        @default {
          <circle cx="256" cy="256" r="210" stroke-width="70" />
          <circle cx="256" cy="256" r="70" stroke-width="50" />
        }
      }
    </svg>
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      width: var(--icon-size, 16px);
      height: var(--icon-size, 16px);
      color: var(--color, currentColor);
    }

    path {
      fill: currentColor;
    }

    circle {
      fill: none;
      stroke: currentColor;
    }
  `,
})
export class NavigationIconComponent {
  readonly name = input.required<NavigationIconName>();
  readonly cssClass = input('');
}
