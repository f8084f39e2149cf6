/*
 * Puts the statistics page together: it first asks which pages of the portal the driver may see,
 * then creates the widgets that match. One period signal is bound both ways to the selector and
 * passed down to the widgets, which load their own figures from it. Until the capabilities are
 * there, a load state stands in for the widgets and offers the retry.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { BehaviorSubject, catchError, of, startWith, switchMap } from 'rxjs';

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
      @if (!capabilities()) {
        <app-load-state [hasFailed]="capabilities() === null" (retry)="attempts.next()" />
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
  /**
   * Templates reach members of the class alone, hence the enum is repeated as a field.
   */
  protected readonly UserCapability = UserCapability;
  protected readonly period = signal(reportingWeek(0));
  private readonly statistics = inject(StatisticsService);
  /**
   * Emits on subscription, which starts the first request; the retry button calls next for
   * another.
   */
  protected readonly attempts = new BehaviorSubject<void>(undefined);
  /** Undefined while they are on their way, null when they did not come. */
  protected readonly capabilities = toSignal(
    this.attempts.pipe(
      switchMap(() =>
        this.statistics.capabilities.pipe(
          startWith(undefined),
          catchError(() => of(null)),
        ),
      ),
    ),
  );
  /**
   * Makes an empty list of both undefined and null, so no widget is created before the
   * capabilities are known. The template asks capabilities itself for the load state, since an
   * empty list that did arrive is an answer and needs no retry.
   */
  protected readonly pages = computed(() => this.capabilities() ?? []);

  /**
   * One match is enough. A driver with RATINGS alone gets the overview but no graph; with EARNINGS
   * alone, both.
   */
  protected shouldDisplay(...pages: string[]): boolean {
    return pages.some((page) => this.pages().includes(page));
  }
}
