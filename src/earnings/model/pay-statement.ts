import dayjs from 'dayjs';

import { addUp } from './amount';

/** One run of a report. Which column holds what is told by its title alone. */
export interface ReportResultSet {
  readonly colNames: readonly string[];
  readonly rows: readonly (readonly unknown[])[];
}

/** What the fleet paid for the time up to the cut-off, in the currency's main unit. */
export interface PayStatement {
  readonly cutoffDate: Date;
  /** Earnings less deductions. */
  readonly takeHome: number;
  readonly cash: JobsAndAmount;
  readonly card: JobsAndAmount;
  readonly account: JobsAndAmount;
  readonly expenses: JobsAndAmount;
  readonly tips: number;
  readonly deductions: number;
}

export interface JobsAndAmount {
  readonly jobs: number;
  readonly amount: number;
}

/** The statements of a report, newest first. */
export function readStatements(results: readonly ReportResultSet[]): PayStatement[] {
  return results
    .flatMap(({ colNames, rows }) =>
      rows.map((row) =>
        readStatement(
          (...columns) => addUp(columns.map((name) => row[colNames.indexOf(name)])),
          row[colNames.indexOf('Cut-Off Date')],
        ),
      ),
    )
    .sort((one, other) => other.cutoffDate.getTime() - one.cutoffDate.getTime());
}

/** A column that the report lacks counts nothing. Deductions come with their sign. */
function readStatement(sum: (...columns: string[]) => number, cutOff: unknown): PayStatement {
  return {
    cutoffDate: dayjs(cutOff as string).toDate(),
    takeHome: sum('Cash Collected', 'Card Credit', 'Account Credit', 'Total Deductions'),
    cash: { jobs: sum('Cash Jobs'), amount: sum('Cash Collected') },
    card: { jobs: sum('Card Jobs'), amount: sum('Card Credit') },
    account: { jobs: sum('Account Jobs'), amount: sum('Account Credit') },
    expenses: {
      jobs: sum('Total Expenses Jobs'),
      amount: sum('Cash Expenses', 'Card Expenses', 'Account Expenses'),
    },
    tips: sum('Card Tips'),
    deductions: sum('Total Deductions'),
  };
}
