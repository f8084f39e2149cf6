import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { formatCurrency } from '../jobs/model/money';
import type { PaymentChargeRow } from './payment-charges.service';

/** Charges with their amounts, under a heading. Without charges there is nothing to see. */
@Component({
  selector: 'app-charge-list',
  imports: [TranslatePipe],
  template: `
    @if (charges().length > 0) {
      <h3>{{ heading() | translate }}</h3>
      <dl>
        @for (charge of charges(); track charge.id) {
          <div>
            <dt>{{ charge.description }}</dt>
            <dd>{{ money(charge.amount) }}</dd>
          </div>
        }
      </dl>
    }
  `,
  styleUrls: ['./charge-heading.css', './charge-list.component.css'],
})
export class ChargeListComponent {
  /** The key of its text. */
  readonly heading = input.required<string>();
  readonly charges = input.required<readonly PaymentChargeRow[]>();
  /** A code such as "GBP". */
  readonly currency = input.required<string>();

  protected money(amount: number): string {
    return formatCurrency(amount, this.currency());
  }
}
