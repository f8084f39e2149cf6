import { Component, computed, inject, signal } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { Subscription } from 'rxjs';

import { CommonHeaderComponent } from '../../app/header/common-header.component';
import { LoggingService } from '../../logging/logging.service';
import { LoadStateComponent } from '../../ui/load-state.component';
import { BarChartComponent, Bars } from '../bar-chart.component';
import { knownCurrency, showAmount } from '../model/amount';
import { defaultWindow, moveWindow, StatementIndex, StatementWindow } from '../model/statement-index';
import { StatementSelectorComponent } from './statement-selector.component';
import { StatisticsDetailReportComponent } from './statistics-detail-report.component';
import { StatisticsDetailService } from './statistics-detail.service';

/** The driver's pay, statement by statement, newest first. */
@Component({
  selector: 'app-statistics-detail',
  imports: [
    BarChartComponent,
    CommonHeaderComponent,
    IonContent,
    LoadStateComponent,
    StatementSelectorComponent,
    StatisticsDetailReportComponent,
    TranslatePipe,
  ],
  templateUrl: './statistics-detail.page.html',
  styleUrl: './statistics-detail.page.css',
})
export class StatisticsDetailPage implements ViewWillEnter, ViewWillLeave {
  private readonly logger = inject(LoggingService).getLogger('StatisticsDetailPage');
  private readonly statistics = inject(StatisticsDetailService);
  private readonly translate = inject(TranslateService);
  private readonly labels = this.translate.translate('statistics-detail.report.labels');
  private readonly seriesName = this.translate.translate('statistics-detail.seriesLabel.earnings');

  protected readonly statementIndex = signal<StatementIndex | undefined>(undefined);
  protected readonly position = signal(0);
  protected readonly isLoading = signal(true);
  protected readonly hasFailed = signal(false);
  private request?: Subscription;
  /** Loads once more what could not be loaded. */
  protected retry = (): void => this.showNewest();

  protected readonly statement = computed(() => this.statementIndex()?.statements[this.position()]);
  protected readonly currency = computed(() => knownCurrency(this.statementIndex()?.currencySymbol));
  protected readonly takeHome = computed(() => showAmount(this.statement()?.takeHome ?? 0, this.currency()));
  protected readonly bars = computed((): Bars => {
    const { cash, card, account } = this.labels() as Readonly<Record<string, string>>;
    const statement = this.statement();
    const symbol = this.statementIndex()?.currencySymbol;
    const amounts = [statement?.cash, statement?.card, statement?.account].map((paid) => paid?.amount ?? 0);
    return {
      labels: [cash, card, account],
      series: [{ name: String(this.seriesName()), colour: 'total', amounts }],
      ends: amounts.map((amount) => (amount > 0 ? showAmount(amount, symbol) : '')),
      tellsAmounts: true,
      symbol,
    };
  });

  ionViewWillEnter(): void {
    this.showNewest();
  }

  ionViewWillLeave(): void {
    this.request?.unsubscribe();
  }

  protected showNewest(): void {
    this.load(defaultWindow(), () => 0);
  }

  /** Past the oldest statement come those of the six months before. */
  protected goBack(index: StatementIndex): void {
    if (this.position() < index.statements.length - 1) {
      this.show(this.position() + 1);
    } else {
      this.load(moveWindow(index, -1), () => 0);
    }
  }

  protected goForward(index: StatementIndex): void {
    if (this.position() > 0) {
      this.show(this.position() - 1);
    } else {
      this.load(moveWindow(index, 1), ({ statements }) => Math.max(0, statements.length - 1));
    }
  }

  private show(position: number): void {
    this.request?.unsubscribe();
    this.isLoading.set(false);
    this.position.set(position);
  }

  private load(window: StatementWindow, start: (index: StatementIndex) => number): void {
    this.retry = () => this.load(window, start);
    this.isLoading.set(true);
    this.hasFailed.set(false);
    this.request?.unsubscribe();
    this.request = this.statistics.updateIndexCache(window).subscribe({
      next: (index) => {
        this.statementIndex.set(index);
        this.show(start(index));
      },
      error: (error: unknown) => {
        this.logger.warn('load', error);
        this.hasFailed.set(true);
      },
    });
  }
}
