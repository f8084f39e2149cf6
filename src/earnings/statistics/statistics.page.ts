import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';

import { CommonHeaderComponent } from '../../app/header/common-header.component';
import { UserCapability } from '../../backoffice/model/driver-portal';
import { LoadStateComponent } from '../../ui/load-state.component';
import { reportingWeek } from '../model/reporting-week';
import { PeriodSelectorComponent } from '../period-selector.component';
import { EarningsGraphComponent } from './earnings-graph.component';
import { JobOfferStatsComponent } from './job-offer-stats.component';
import { JobTypeTotalsComponent } from './job-type-totals.component';
import { StatOverviewComponent } from './stat-overview.component';
import { StatisticsService } from './statistics.service';

/** The driver's week in figures, as far as the fleet's portal shows them. */
@Component({
  selector: 'app-statistics',
  imports: [
    CommonHeaderComponent,
    EarningsGraphComponent,
    IonContent,
    JobOfferStatsComponent,
    JobTypeTotalsComponent,
    LoadStateComponent,
    PeriodSelectorComponent,
    StatOverviewComponent,
  ],
  template: `
    <app-header color="secondary-header" title="statistics.title" />
    <ion-content>
      <app-period-selector [(period)]="period" />
      @if (!capabilities.hasValue()) {
        <app-load-state [hasFailed]="!!capabilities.error()" (retry)="capabilities.reload()" />
      }
      @if (shouldDisplay(UserCapability.RATINGS, UserCapability.EARNINGS)) {
        <app-stat-overview [period]="period()" [capabilities]="pages()" />
      }
      @if (shouldDisplay(UserCapability.EARNINGS)) {
        <app-earnings-graph [period]="period()" />
      }
      @if (shouldDisplay(UserCapability.STATS)) {
        <app-job-type-totals [period]="period()" />
        <app-job-offer-stats [period]="period()" />
      }
    </ion-content>
  `,
})
export class StatisticsPage {
  protected readonly UserCapability = UserCapability;
  protected readonly period = signal(reportingWeek(0));
  private readonly statistics = inject(StatisticsService);
  protected readonly capabilities = rxResource<readonly string[], true>({
    params: () => true,
    stream: () => this.statistics.capabilities,
  });
  protected readonly pages = computed(() => (this.capabilities.hasValue() ? this.capabilities.value() : []));

  protected shouldDisplay(...pages: string[]): boolean {
    return pages.some((page) => this.pages().includes(page));
  }
}
