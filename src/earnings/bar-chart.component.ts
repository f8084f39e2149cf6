import { Component, computed, input, linkedSignal } from '@angular/core';

import { showAmount } from './model/amount';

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
  /** A row that is touched shows the amount of each of its bars. */
  readonly tellsAmounts?: boolean;
  /** The symbol of the currency. */
  readonly symbol?: string;
}

/** Amounts as bars. To whoever has the screen read out, it is a table of the amounts. */
@Component({
  selector: 'app-bar-chart',
  template: `
    <table>
      <caption>
        {{
          caption()
        }}
      </caption>
      @for (row of rows(); track $index) {
        <tr [class.telling]="$index === telling()" (click)="tell($index)">
          <th scope="row">{{ row.label }}</th>
          <td>
            <div class="bars" [class.stacked]="bars().isStacked" aria-hidden="true">
              @for (bar of row.bars; track bar.colour) {
                <i [style.width.%]="bar.part" [style.background]="colourOf(bar)"></i>
              }
            </div>
            <ul>
              @for (bar of row.bars; track bar.colour) {
                <li>
                  <i [style.background]="colourOf(bar)"></i>{{ bar.name }} <b>{{ bar.amount }}</b>
                </li>
              }
            </ul>
          </td>
          <td aria-hidden="true">{{ row.end }}</td>
        </tr>
      }
    </table>
    @if (bars().series.length > 1) {
      <ul aria-hidden="true">
        @for (series of bars().series; track series.colour) {
          <li><i [style.background]="colourOf(series)"></i>{{ series.name }}</li>
        }
      </ul>
    }
  `,
  styleUrl: './bar-chart.component.css',
})
export class BarChartComponent {
  readonly bars = input.required<Bars>();
  readonly caption = input.required<string>();

  /** The row that shows its amounts. */
  protected readonly telling = linkedSignal<Bars, number | undefined>({
    source: this.bars,
    computation: () => undefined,
  });

  protected readonly rows = computed(() => {
    const { labels, series, isStacked, ends, symbol } = this.bars();
    const lengths = labels.map((_, row) => {
      const amounts = series.map((one) => Math.max(0, one.amounts[row]));
      return isStacked ? amounts.reduce((sum, amount) => sum + amount, 0) : Math.max(...amounts);
    });
    const longest = Math.max(...lengths) || 1;
    return labels.map((label, row) => ({
      label,
      end: ends?.[row],
      bars: series.map(({ name, colour, amounts }) => ({
        name,
        colour,
        part: (Math.max(0, amounts[row]) / longest) * 100,
        amount: showAmount(amounts[row], symbol),
      })),
    }));
  });

  /** The next tap on the same row takes them away. */
  protected tell(row: number): void {
    this.telling.update((last) => (this.bars().tellsAmounts && last !== row ? row : undefined));
  }

  protected colourOf({ colour }: { readonly colour: ChartColour }): string {
    return `var(--app-chart-${colour})`;
  }
}
