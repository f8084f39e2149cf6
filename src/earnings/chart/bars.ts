/** The series colours of the theme. */
export type ChartColour = 'total' | 'account' | 'card' | 'cash' | 'average';

export interface BarSeries {
  readonly name: string;
  readonly colour: ChartColour;
  /** One for each row. */
  readonly amounts: readonly number[];
}

/** Amounts of money, a row for each label. */
export interface Bars {
  readonly labels: readonly string[];
  readonly series: readonly BarSeries[];
  readonly isStacked?: boolean;
  /** What stands at the end of each row. */
  readonly ends?: readonly string[];
  /** The symbol of the currency. */
  readonly symbol?: string;
}
