/*
 * Shows one account balance as a heading and a large figure. The sign of the balance picks the
 * heading and the colour, while the figure is printed without a sign, so these belong together.
 * The length of the formatted text reaches the stylesheet as `--length`, which shrinks the font to
 * keep the amount on one line.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { FinancialRecord } from '../backoffice/model/driver-portal';
import { formatMoney } from '../jobs/model/money';
import { accountSymbol } from './model/account-symbol';

/** What the driver owes the fleet, or the fleet the driver. */
@Component({
  selector: 'app-balance',
  imports: [TranslatePipe],
  template: `
    <h2>{{ (financial().balance < 0 ? 'payment.owed' : 'payment.owe') | translate }}</h2>
    <p [class.owing]="financial().balance > 0" [style.--length]="driverOutstandingBalance().length">
      {{ driverOutstandingBalance() }}
    </p>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--app-space-5) var(--app-space-4) var(--app-space-4);
      text-align: center;
    }

    h2,
    p {
      margin: 0;
    }

    h2 {
      color: var(--app-muted);
      font-size: var(--app-text-m);
      font-weight: 600;
    }

    /* As large as the amount allows on this screen. */
    p {
      color: var(--ion-color-success);
      font-size: min(var(--app-text-figure), calc((100vw - 32px) / var(--length) / 0.58));
      font-variant-numeric: tabular-nums;
      font-weight: 700;
      line-height: 1.2;
      white-space: nowrap;
    }

    .owing {
      color: var(--ion-color-danger);
    }
  `,
})
export class BalanceComponent {
  readonly financial = input.required<FinancialRecord>();

  /**
   * A balance of -12.5 shows 12.5 under `payment.owed`; 0 comes under `payment.owe`, but without
   * the danger colour.
   */
  protected readonly driverOutstandingBalance = computed(() =>
    formatMoney(Math.abs(this.financial().balance), accountSymbol(this.financial())),
  );
}
