import { Component, input } from '@angular/core';

/** A count of a queue with its short label. In a column that is labelled already, the label is only spoken. */
@Component({
  selector: 'app-queue-item-stat',
  template: `<span [class.in-column]="isInColumn()">{{ label() }}</span> {{ value() || 0 }}`,
  styles: `
    :host {
      display: inline-block;
      font-variant-numeric: tabular-nums;
      white-space: nowrap;
    }

    @container (min-width: 17.01rem) {
      .in-column {
        position: absolute;
        width: 1px;
        overflow: hidden;
        clip-path: inset(50%);
      }
    }
  `,
  host: { '[class.none]': '!value()' },
})
export class QueueItemStatComponent {
  readonly label = input.required<string>();
  readonly value = input<number>();
  readonly isInColumn = input(false);
}
