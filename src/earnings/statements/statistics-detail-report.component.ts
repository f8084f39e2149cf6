import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { FontSizeDirective } from '../../ui/font-size.directive';
import { showAmount } from '../model/amount';
import type { PayStatement } from '../model/pay-statement';

/** A statement's jobs and amounts, line by line. */
@Component({
  selector: 'app-statistics-detail-report',
  imports: [FontSizeDirective, TranslatePipe],
  template: `
    <table maxFontSize="20px">
      <tr>
        <td></td>
        <th scope="col">{{ 'statistics-detail.report.labels.totalJobs' | translate }}</th>
        <th scope="col">{{ currencySymbol() }}</th>
      </tr>
      @for (row of rows(); track row.text) {
        <tr>
          <th scope="row">{{ row.text | translate }}</th>
          <td>{{ row.jobs }}</td>
          <td>{{ row.amount }}</td>
        </tr>
      }
    </table>
  `,
  styles: `
    table {
      width: 100%;
      border-collapse: collapse;
    }

    th,
    td {
      padding: var(--app-space-3) 0 var(--app-space-3) var(--app-space-2);
      text-align: end;
    }

    th {
      color: var(--app-muted);
      font-weight: 400;
    }

    th[scope='row'] {
      padding-inline-start: 0;
      text-align: start;
    }

    tr + tr {
      border-block-start: 1px solid var(--app-line);
    }

    td:last-child {
      font-weight: 600;
    }
  `,
})
export class StatisticsDetailReportComponent {
  /** Without one all figures are 0. */
  readonly statement = input.required<PayStatement | undefined>();
  readonly currencySymbol = input.required<string>();
  readonly canShowTips = input.required<boolean>();

  protected readonly rows = computed(() => {
    const statement = this.statement();
    const show = (amount = 0): string => showAmount(amount, this.currencySymbol());
    const paid = (['cash', 'card', 'account'] as const).map((name) => ({
      text: `statistics-detail.report.labels.${name}`,
      jobs: statement?.[name].jobs ?? 0,
      amount: show(statement?.[name].amount),
    }));
    return [
      ...paid,
      ...(statement && this.canShowTips()
        ? [{ text: 'statistics-detail.report.labels.tips', jobs: '', amount: show(statement.tips) }]
        : []),
      {
        text: 'statistics-detail.report.labels.deductions',
        jobs: '',
        amount: show(statement?.deductions),
      },
      {
        text: 'statistics-detail.report.labels.expenses',
        jobs: statement?.expenses.jobs ?? 0,
        amount: show(statement?.expenses.amount),
      },
    ];
  });
}
