/*
 * Shows rows of amounts as a chart on a canvas, with a table of the same amounts in the template.
 * The drawing function is fetched once for each component and kept in a signal. An effect that
 * runs after rendering brings it together with the canvas and the bars, and draws anew when one of
 * them or the look of the page changes. When the fetch fails, the canvas leaves the template and
 * the table is no longer hidden.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';

import { LoggingService } from '../../logging/logging.service';
import { showAmount } from '../model/amount';
import type { Bars } from './bars';
import type { drawBars } from './draw-bars';

/**
 * Amounts as bars, and as a table for whoever has the screen read out. The library that draws comes with the first
 * chart. Until it is there its place is kept; where it cannot be fetched, the table is what everybody sees.
 */
@Component({
  selector: 'app-bar-chart',
  template: `
    @if (!hasFailed()) {
      <div class="chart" [style.height.em]="height()"><canvas #canvas aria-hidden="true"></canvas></div>
      @if (bars().series.length > 1) {
        <ul aria-hidden="true">
          @for (series of bars().series; track series.colour) {
            <li><i [style.background]="'var(--app-chart-' + series.colour + ')'"></i>{{ series.name }}</li>
          }
        </ul>
      }
    }
    <table [class.unseen]="!hasFailed()">
      <caption>
        {{
          caption()
        }}
      </caption>
      <tr>
        <td></td>
        @for (series of bars().series; track series.colour) {
          <th scope="col">{{ series.name }}</th>
        }
      </tr>
      @for (row of rows(); track $index) {
        <tr>
          <th scope="row">{{ row.label }}</th>
          @for (amount of row.amounts; track $index) {
            <td>{{ amount }}</td>
          }
        </tr>
      }
    </table>
  `,
  styleUrl: './bar-chart.component.css',
})
export class BarChartComponent {
  readonly bars = input.required<Bars>();
  readonly caption = input.required<string>();

  private readonly logger = inject(LoggingService).getLogger('BarChartComponent');
  private readonly canvas = viewChild<ElementRef<HTMLCanvasElement>>('canvas');
  /**
   * Undefined until the import is done. Setting it wakes the effect, which makes the first
   * drawing.
   */
  private readonly draw = signal<typeof drawBars | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  /** Counts the changes of the theme and of the driver's font size, which a drawing does not follow by itself. */
  private readonly looks = signal(0);
  /**
   * Owned by this component. Chart.js refuses a second chart on a canvas that is still in use, so
   * the old one has to be destroyed first.
   */
  private chart?: ReturnType<typeof drawBars>;

  protected readonly height = computed(() => {
    const { labels, series, isStacked } = this.bars();
    // In em, so that the place grows with the font. Seven rows of two series side by side take
    // 21em; stacked, or with a single series, they take 15.4em.
    return labels.length * (isStacked || series.length < 2 ? 2.2 : 3);
  });
  protected readonly rows = computed(() => {
    const { labels, series, symbol } = this.bars();
    return labels.map((label, row) => ({
      label,
      amounts: series.map(({ amounts }) => showAmount(amounts[row], symbol)),
    }));
  });

  constructor() {
    void this.load();
    afterRenderEffect(() => {
      // All three are read before anything is decided, so that the effect depends on each of them
      // even while the function or the canvas is still missing.
      const [draw, canvas, bars] = [this.draw(), this.canvas(), this.bars()];
      // Read only to make the effect run again; the number itself is not used.
      this.looks();
      this.chart?.destroy();
      // Becomes undefined when the canvas or the function is missing, so that no destroyed chart
      // is held.
      this.chart = canvas && draw?.(canvas.nativeElement, bars);
    });

    const look = new MutationObserver(() => this.looks.update((count) => count + 1));
    look.observe(document.documentElement, { attributeFilter: ['class', 'style'] });
    look.observe(document.body, { attributeFilter: ['class'] });
    inject(DestroyRef).onDestroy(() => {
      look.disconnect();
      this.chart?.destroy();
    });
  }

  private async load(): Promise<void> {
    try {
      const { drawBars } = await import('./draw-bars');
      this.draw.set(drawBars);
    } catch (error) {
      // The error ends here: the constructor does not wait for this promise, and a rejection would
      // have no handler.
      this.logger.warn('load', error);
      this.hasFailed.set(true);
    }
  }
}
