import { Component } from '@angular/core';

/** The block at the foot of a form page that holds its buttons, the next action first. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the widget's established name
  selector: 'button-footer',
  template: `<ng-content />`,
  styles: `
    :host {
      display: flex;
      flex: none;
      flex-direction: column;
      gap: var(--app-space-3);
      max-width: var(--max-content-width);
      margin-inline: auto;
      padding: var(--app-space-4) var(--app-space-4)
        calc(var(--app-space-4) + var(--ion-safe-area-bottom, 0px));
    }
  `,
})
export class ButtonFooterComponent {}
