import { Component, computed, inject, signal } from '@angular/core';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { Observable } from 'rxjs';

import type { DriverPortalPeriod } from '../../backoffice/model/driver-portal';
import { BarChartComponent, Bars, BarSeries, ChartColour } from '../bar-chart.component';
import { showAmount } from '../model/amount';
import { PeriodWidgetBase } from './period-widget-base';
import { EarningsSlot, StatisticsService, WeeklyEarnings } from './statistics.service';
import { WidgetOverlayComponent } from './widget-overlay.component';

export type SeriesTab = 'earnings' | 'average' | 'compare';

interface Tab {
  readonly name: SeriesTab;
  readonly series: readonly ChartColour[];
  /** What the tab is marked with, from one side to the other. */
  readonly mark: readonly [ChartColour, ChartColour];
}

const tabs: readonly Tab[] = [
  { name: 'earnings', series: ['cash', 'card', 'account'], mark: ['total', 'total'] },
  { name: 'average', series: ['average'], mark: ['average', 'average'] },
  { name: 'compare', series: ['total', 'average'], mark: ['total', 'average'] },
];

const amountOf: Readonly<Record<ChartColour, (slot: EarningsSlot) => number>> = {
  total: (slot) => slot.earnings,
  account: (slot) => slot.accountEarnings,
  card: (slot) => slot.cardEarnings,
  cash: (slot) => slot.cashEarnings,
  average: (slot) => slot.avgEarningsPerDriver,
};

/** The week's earnings day by day: by payment type, those of the average driver, and both side by side. */
@Component({
  selector: 'app-earnings-graph',
  imports: [BarChartComponent, IonLabel, IonSegment, IonSegmentButton, TranslatePipe, WidgetOverlayComponent],
  template: `
    <app-widget-overlay [state]="state()" (reload)="reload()">
      <div>
        <ion-segment [value]="tab().name" (ionChange)="changeSeriesTab($event.detail.value)">
          @for (tab of tabs; track tab.name) {
            <ion-segment-button [value]="tab.name">
              <i
                [style.border-inline-start-color]="'var(--app-chart-' + tab.mark[0] + ')'"
                [style.border-inline-end-color]="'var(--app-chart-' + tab.mark[1] + ')'"
              ></i>
              <ion-label>{{ 'statistics.seriesTab.' + tab.name | translate }}</ion-label>
            </ion-segment-button>
          }
        </ion-segment>
        <app-bar-chart [bars]="bars()" [caption]="'statistics.seriesTab.' + tab().name | translate" />
      </div>
    </app-widget-overlay>
  `,
  styles: `
    div {
      padding: var(--app-space-3) var(--app-space-4) var(--app-space-4);
    }

    /* Whole words, also in the largest text. */
    ion-segment {
      grid-auto-columns: minmax(min-content, 1fr);
    }

    ion-segment-button {
      --padding-start: 2px;
      --padding-end: 2px;
    }

    ion-label {
      margin-block: 2px var(--app-space-1);
    }

    /* A dot of two halves. */
    i {
      width: 0;
      height: 8px;
      border: 4px none;
      border-inline-style: solid;
      border-radius: 50%;
    }

    app-bar-chart {
      margin-block-start: var(--app-space-3);
    }
  `,
})
export class EarningsGraphComponent extends PeriodWidgetBase<WeeklyEarnings> {
  private readonly statistics = inject(StatisticsService);
  private readonly names = inject(TranslateService).translate('statistics.seriesLabel');

  protected readonly tabs = tabs;
  protected readonly tab = signal(tabs[0]);

  protected readonly bars = computed((): Bars => {
    const { name, series } = this.tab();
    const symbol = this.figures()?.curSym;
    const slots = this.figures()?.timeSlots ?? Array<undefined>(7).fill(undefined);
    const names = this.names() as Readonly<Record<ChartColour, string>>;
    const amounts = (colour: ChartColour): number[] =>
      slots.map((slot) => (slot ? (amountOf[colour](slot) ?? 0) : 0));
    return {
      labels: slots.map((slot) => slot?.label ?? ''),
      series: series.map((colour): BarSeries => ({
        name: names[colour],
        colour,
        amounts: amounts(colour),
      })),
      isStacked: name === 'earnings',
      tellsAmounts: name === 'earnings',
      ends:
        name === 'compare'
          ? undefined
          : amounts(name === 'earnings' ? 'total' : 'average').map((amount) =>
              amount > 0 ? showAmount(amount, symbol) : '',
            ),
      symbol,
    };
  });

  protected changeSeriesTab(name: unknown): void {
    this.tab.set(tabs.find((tab) => tab.name === name) ?? tabs[0]);
  }

  protected load(period: DriverPortalPeriod): Observable<WeeklyEarnings> {
    return this.statistics.getDriverEarnings(period);
  }
}
