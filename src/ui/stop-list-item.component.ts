import { Component, input } from '@angular/core';

import { NavigationIconComponent, NavigationIconName } from './navigation-icon.component';

/** One stop of a route. Rows that join read from top to bottom as one way. */
@Component({
  selector: 'app-stop-list-item',
  imports: [NavigationIconComponent],
  template: `
    <navigation-icon
      [name]="icon()"
      [attr.role]="label() ? 'img' : null"
      [attr.aria-label]="label() || null"
    />
    <div><ng-content /></div>
  `,
  styles: `
    :host {
      --icon-size: calc((0.5rem + 8px) * var(--app-scale, 1));
      position: relative;
      display: flex;
      gap: var(--icon-spacing, 8px);
      padding-block-end: 20px;
    }

    navigation-icon {
      margin-block-start: calc(0.7em - var(--icon-size) / 2);
    }

    div {
      flex: 1;
      min-width: 0;
    }

    :host(.join)::before {
      position: absolute;
      top: calc(0.7em + var(--icon-size) / 2 + 4px);
      bottom: calc(var(--icon-size) / 2 + 4px - 0.7em);
      left: calc(var(--icon-size) / 2 - 1px);
      border-left: 2px dotted var(--app-outline);
      content: '';
    }
  `,
  host: { '[class.join]': 'join()' },
})
export class StopListItemComponent {
  readonly icon = input.required<NavigationIconName>();
  /** What the icon tells, for whoever has the screen read out. */
  readonly label = input('');
  /** Draws the way on to the next row. */
  readonly join = input(false);
}
