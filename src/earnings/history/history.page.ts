/*
 * Loads the past jobs of a period, narrowed by payment methods, both of which may be given in the
 * query of the route. Period, filter and a counter of attempts make up one question: when one of
 * them changes, the running load is dropped and another starts from the first page. Asking for
 * more does not touch these; it goes through a subject to the service, which answers in the same
 * stream with a longer list. After a failure that stream is over, until a reload or another choice
 * starts a new one.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, map, Observable, of, startWith, Subject, switchMap } from 'rxjs';

import { CommonHeaderComponent } from '../../app/header/common-header.component';
import { DriverPortalPeriod, ReportPeriod } from '../../backoffice/model/driver-portal';
import { LoggingService } from '../../logging/logging.service';
import { FontSizeDirective } from '../../ui/font-size.directive';
import { LoadStateComponent } from '../../ui/load-state.component';
import type { PaymentMethodName } from '../model/job-history';
import { reportingWeek } from '../model/reporting-week';
import { PeriodSelectorComponent } from '../period-selector.component';
import { CalendarDayPipe } from './calendar-day.pipe';
import { HistoryService, JobHistoryResult } from './history.service';
import { JobHistoryItemComponent } from './job-history-item.component';
import { PaymentFilterComponent } from './payment-filter.component';
import { paymentMethods } from './payment-methods';
import { SlidingBlockComponent } from './sliding-block.component';

/** The driver's past jobs, week by week. */
@Component({
  selector: 'app-history',
  imports: [
    CalendarDayPipe,
    CommonHeaderComponent,
    FontSizeDirective,
    IonContent,
    IonInfiniteScroll,
    IonInfiniteScrollContent,
    JobHistoryItemComponent,
    LoadStateComponent,
    PaymentFilterComponent,
    PeriodSelectorComponent,
    SlidingBlockComponent,
    TranslatePipe,
  ],
  templateUrl: './history.page.html',
  styleUrl: './history.page.css',
})
export class HistoryPage {
  private readonly logger = inject(LoggingService).getLogger('HistoryPage');
  private readonly history = inject(HistoryService);
  /**
   * Read once, when the page is made. It has to stand above the fields below that take their first
   * values from it.
   */
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  private readonly infiniteScroll = viewChild(IonInfiniteScroll);

  protected readonly returnUrl = this.query.get('returnUrl') ?? undefined;
  protected readonly period = signal(this.givenPeriod() ?? reportingWeek(0));
  protected readonly paymentMethodFilter = signal(this.givenFilter());
  /**
   * Its value means nothing; raising it asks the same question again though period and filter are
   * unchanged.
   */
  private readonly attempt = signal(0);
  private readonly more = new Subject<void>();

  /** Undefined while the first page is on its way, null when any page failed. */
  protected readonly result = toSignal(
    toObservable(
      computed(() => ({
        period: this.period(),
        filter: this.paymentMethodFilter(),
        attempt: this.attempt(),
      })),
    ).pipe(switchMap(({ period, filter }) => this.load(period, filter))),
  );

  protected loadMore(): void {
    this.more.next();
  }

  protected reload(): void {
    this.attempt.update((attempt) => attempt + 1);
  }

  private load(
    period: DriverPortalPeriod,
    filter: readonly PaymentMethodName[] | undefined,
  ): Observable<JobHistoryResult | null | undefined> {
    return this.history.getJobHistory(period, filter, this.more).pipe(
      map((result) => {
        // Tells the scroller that its wait is over. Without this it would stay in its loading
        // state and not ask for the next page.
        void this.infiniteScroll()?.complete();
        return result;
      }),
      startWith(undefined),
      catchError((error: unknown) => {
        this.logger.warn('load', error);
        // Caught inside the switchMap, so only this load ends. An error that got through to the
        // outer stream would end that too, and no later period or filter would load anything.
        return of(null);
      }),
    );
  }

  private givenPeriod(): DriverPortalPeriod | undefined {
    // A missing parameter becomes 0 and one that is no number becomes NaN. So a missing begin
    // passes as 0, while a missing duration, or NaN in either, makes the page fall back to its own
    // period.
    const [begin, duration] = ['periodBegin', 'periodDuration'].map((name) => Number(this.query.get(name)));
    const type = Object.values(ReportPeriod).find((period) => period === this.query.get('periodType'));
    return type && begin >= 0 && duration > 0 ? { begin, duration, type } : undefined;
  }

  private givenFilter(): readonly PaymentMethodName[] | undefined {
    const given = paymentMethods.find(({ name }) => name === this.query.get('paymentMethod'));
    // An unknown or missing name gives undefined, not an empty list: the service leaves the filter
    // out for the first, but sends 0 for the second.
    return given && [given.name];
  }
}
