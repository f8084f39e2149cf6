/*
 * Shows the driver's rating and the earnings of the period, as far as the capabilities allow. The
 * two come by different ways: the rating is asked for once as the component is created, while the
 * earnings pass through load in the base class and follow the period. Only the earnings decide the
 * state of the overlay.
 */
import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, Observable, of } from 'rxjs';

import { DriverPortalPeriod, UserCapability } from '../../backoffice/model/driver-portal';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import { showAmount } from '../model/amount';
import { PeriodWidgetBase } from './period-widget-base';
import { EarningsTotal, StatisticsService } from './statistics.service';
import { WidgetOverlayComponent } from './widget-overlay.component';

/** What the week brought, and how passengers rate the driver. */
@Component({
  selector: 'app-stat-overview',
  imports: [SvgIconComponent, TranslatePipe, WidgetOverlayComponent],
  template: `
    <app-widget-overlay [state]="state()" (reload)="reload()">
      <dl>
        @if (rating(); as rating) {
          <div>
            <dt>{{ 'statistics.statOverview.ratingLabel' | translate }}</dt>
            <dd>{{ rating }}<svg-icon name="star-filled" /></dd>
          </div>
        }
        @if (canShowEarnings()) {
          <div>
            <dt>{{ 'statistics.statOverview.totalEarningsLabel' | translate }}</dt>
            <dd>{{ totalEarnings() }}</dd>
          </div>
        }
      </dl>
    </app-widget-overlay>
  `,
  styles: `
    dl {
      display: flex;
      flex-wrap: wrap;
      overflow: hidden;
      margin: 0;
      padding-block: var(--app-space-3);
    }

    /* The line on the left of the first in a row lies outside. */
    div {
      display: flex;
      flex: 1 0 40%;
      flex-direction: column-reverse;
      align-items: center;
      margin-inline-start: -1px;
      padding: var(--app-space-1) var(--app-space-3);
      border-inline-start: 1px solid var(--app-line);
      text-align: center;
    }

    dt {
      color: var(--app-muted);
    }

    dd {
      display: flex;
      align-items: center;
      gap: var(--app-space-1);
      margin: 0;
      font-size: var(--app-text-xxl);
      font-weight: 700;
      line-height: 1.2;
    }

    svg-icon {
      color: var(--ion-color-warning);
    }
  `,
})
export class StatOverviewComponent extends PeriodWidgetBase<EarningsTotal | null> {
  readonly capabilities = input.required<readonly string[]>();

  private readonly statistics = inject(StatisticsService);
  /**
   * A failure becomes undefined, because a signal made from a failed stream would throw when read.
   * The widget then does without the rating and still shows the earnings.
   */
  private readonly ratingValue = toSignal(
    this.statistics.getDriverRating().pipe(catchError(() => of(undefined))),
  );

  /**
   * A missing rating becomes NaN, which fails the comparison just as a negative one does, and the
   * empty string makes the template leave the entry out. 4.756 gives 4.76; a rating of 0 gives the
   * text 0.00, which is not empty and so is shown.
   */
  protected readonly rating = computed(() => {
    const rating = Number(this.ratingValue() ?? NaN);
    return this.capabilities().includes(UserCapability.RATINGS) && rating >= 0 ? rating.toFixed(2) : '';
  });
  /**
   * The comparison is negated on purpose of the missing case: without figures the total is NaN,
   * NaN < 0 is false, and the entry keeps its place during loading. A total of 0 is shown, one of
   * -1 hides the entry.
   */
  protected readonly canShowEarnings = computed(
    () => this.capabilities().includes(UserCapability.EARNINGS) && !(Number(this.figures()?.total) < 0),
  );
  protected readonly totalEarnings = computed(() =>
    showAmount(this.figures()?.total, this.figures()?.currencySymbol),
  );

  /** A driver who may see the ratings alone would be refused here. */
  protected load(period: DriverPortalPeriod): Observable<EarningsTotal | null> {
    // The null arrives at once and counts as an answer, so the state turns READY and the overlay
    // uncovers the rating. Capabilities are read when load runs; a change in them alone starts no
    // new request.
    return this.capabilities().includes(UserCapability.EARNINGS)
      ? this.statistics.getDriverEarningsTotal(period)
      : of(null);
  }
}
