/*
 * Lays out one row of the ledger, with date and description on one side and the amounts on the
 * other. The amount arrives already split into credit and debit, and the currency symbol comes
 * separately because the row carries none.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { formatMoney } from '../jobs/model/money';

export interface FinancialLedgerRow {
  readonly date: string;
  readonly description: string;
  /** At most one of the two is above 0. */
  readonly credit: number;
  /**
   * With a debit of 5 and a credit of 0 both lines appear, the credit uncoloured; with a credit of
   * 5 and a debit of 0 the debit line is left out.
   */
  readonly debit: number;
}

@Component({
  selector: 'app-financial-ledger-item',
  imports: [TranslatePipe],
  template: `
    <div class="what">
      <strong>{{ ledger().date }}</strong>
      <span>{{ ledger().description }}</span>
    </div>
    <dl>
      <div [class.credited]="ledger().credit > 0">
        <dt>{{ 'payment.ledgers.credit' | translate }}</dt>
        <dd>{{ credit() }}</dd>
      </div>
      @if (ledger().debit > 0) {
        <div class="debited">
          <dt>{{ 'payment.ledgers.debit' | translate }}</dt>
          <dd>{{ debit() }}</dd>
        </div>
      }
    </dl>
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--app-space-3);
      justify-content: space-between;
      width: 100%;
      padding: var(--app-space-3) 0;
      line-height: 1.35;
    }

    .what {
      display: flex;
      flex-direction: column;
      min-width: 0;
      overflow-wrap: anywhere;
    }

    .what > span,
    .debited {
      color: var(--app-muted);
    }

    dl,
    dd {
      margin: 0;
    }

    dl {
      flex: none;
    }

    dl > div {
      display: flex;
      gap: var(--app-space-2);
      justify-content: space-between;
    }

    dd {
      font-variant-numeric: tabular-nums;
      font-weight: 600;
    }

    .credited {
      color: var(--ion-color-success);
    }
  `,
})
export class FinancialLedgerItemComponent {
  readonly ledger = input.required<FinancialLedgerRow>();
  /**
   * Serves both amounts, so that one row cannot mix currencies.
   */
  readonly currSym = input.required<string>();

  protected readonly credit = computed(() => formatMoney(this.ledger().credit, this.currSym()));
  protected readonly debit = computed(() => formatMoney(this.ledger().debit, this.currSym()));
}
