import { Component, input } from '@angular/core';

/** A count of a queue, or a dash until it is known. In a column that is labelled already, its label is only spoken. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the established name
  selector: 'queue-item-stat',
  template: `<span [class.in-column]="isInColumn()">{{ label() }}</span> {{ value() ?? '–' }}`,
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
