/*
 * Shows the name of one queue as the page title, untranslated because it is data and not a text
 * key, with the home page as the default way back.
 */
import { Component, input } from '@angular/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import type { QueueRows } from './queue-rows';

/** The header of a page about one queue. */
@Component({
  selector: 'app-queue-header',
  imports: [CommonHeaderComponent],
  template: ` <app-header defaultBackRoute="/home" [title]="queue().name" [shouldTranslateTitle]="false" /> `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class QueueHeaderComponent {
  readonly queue = input.required<QueueRows<unknown>['queue']>();
}
