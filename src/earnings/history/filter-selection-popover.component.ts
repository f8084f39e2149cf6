/*
 * Offers a checkbox for each payment method and keeps the list of chosen names. That list is a
 * two-way model: a tick replaces it with a new array, which goes straight to the parent, and the
 * boxes are checked from it in turn.
 */
import { Component, model } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../../ui/svg-icon.component';
import type { PaymentMethodName } from '../model/job-history';
import { paymentMethods } from './payment-methods';

/** Ticks payment methods on and off; each tick counts at once. */
@Component({
  selector: 'app-filter-selection-popover',
  imports: [IonCheckbox, SvgIconComponent, TranslatePipe],
  template: `
    @for (method of methods; track method.name) {
      <ion-checkbox
        justify="space-between"
        [checked]="selected().includes(method.name)"
        (ionChange)="select(method.name, $event.detail.checked)"
      >
        <svg-icon [name]="method.icon" /> {{ method.text | translate }}
      </ion-checkbox>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: var(--app-space-2) var(--app-space-4);
    }

    ion-checkbox {
      display: block;
      min-height: var(--app-touch);
      padding-block: var(--app-space-3);
      font-size: var(--app-text-m);
    }

    svg-icon {
      margin-inline-end: var(--app-space-2);
      color: var(--app-muted);
    }
  `,
})
export class FilterSelectionPopoverComponent {
  readonly selected = model.required<readonly PaymentMethodName[]>();
  protected readonly methods = paymentMethods;

  protected select(name: PaymentMethodName, isOn: boolean): void {
    // Builds the list anew from all methods instead of adding or removing one name. So it stays in
    // the order of paymentMethods, whatever the order of the ticks, and a name cannot be in it
    // twice, even if the same tick is reported again.
    this.selected.update((selected) =>
      paymentMethods
        .map((method) => method.name)
        .filter((other) => (other === name ? isOn : selected.includes(other))),
    );
  }
}
