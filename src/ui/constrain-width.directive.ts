import { Directive } from '@angular/core';

/** Centres an element and keeps it no wider than text is easily read. */
@Directive({
  // eslint-disable-next-line @angular-eslint/directive-selector -- the attribute's established name
  selector: '[constrain-width]',
  host: { '[style.margin-inline]': '"auto"', '[style.max-width]': '"var(--max-content-width)"' },
})
export class ConstrainWidthDirective {}
