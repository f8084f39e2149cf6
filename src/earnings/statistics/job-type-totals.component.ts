/*
 * Shows the completed jobs of the period in total and by payment method, as a list of buttons. The
 * rows are fixed data: each names the field of the loaded statistics that holds its number, so the
 * template can look it up in figures without code of its own per row. A press goes to the job
 * history with the same period and the row's payment method. Loading and retrying are left to the
 * base class and the overlay.
 */
import { Component, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import type { Observable } from 'rxjs';

import { AppRoute } from '../../app/routing/app-route';
import type { DriverPortalPeriod } from '../../backoffice/model/driver-portal';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import type { PaymentMethodName } from '../model/job-history';
import { PeriodWidgetBase } from './period-widget-base';
import { JobStats, StatisticsService } from './statistics.service';
import { WidgetOverlayComponent } from './widget-overlay.component';

/**
 * One button of the list, described apart from the figures so that it can be drawn before they
 * arrive.
 */
interface Row {
  readonly icon: string;
  readonly text: string;
  /**
   * A key of JobStats rather than a number: the template reads figures()?.[row.count], which is
   * blank until the answer is there.
   */
  readonly count: keyof JobStats;
  /**
   * Left out in the row for the total, which has no single method to pass on.
   */
  readonly paymentMethod?: PaymentMethodName;
}

/** How many jobs the week had, by payment type; each number leads to its jobs. */
@Component({
  selector: 'app-job-type-totals',
  imports: [SvgIconComponent, TranslatePipe, WidgetOverlayComponent],
  template: `
    <app-widget-overlay [state]="state()" (reload)="reload()">
      @for (row of rows; track row.text) {
        <button type="button" (click)="gotoJobHistory(row.paymentMethod)">
          <svg-icon [name]="row.icon" />
          <span>{{ row.text | translate }}</span>
          <strong>{{ figures()?.[row.count] }}</strong>
          <svg-icon name="chevron-forward" size="small" />
        </button>
      }
    </app-widget-overlay>
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: var(--app-space-3);
      width: 100%;
      min-height: var(--app-touch);
      padding: var(--app-space-2) var(--app-space-4);
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }

    button + button {
      border-block-start: 1px solid var(--app-line);
    }

    button:active {
      background: var(--app-sunken);
    }

    span {
      flex: 1;
    }

    strong {
      font-size: var(--app-text-l);
    }

    svg-icon {
      color: var(--app-muted);
    }
  `,
})
export class JobTypeTotalsComponent extends PeriodWidgetBase<JobStats> {
  private readonly statistics = inject(StatisticsService);
  private readonly navigation = inject(NavController);

  /**
   * The total comes from completeCount as the portal sends it; nothing here adds up the other
   * three. The template tracks rows by text, so the texts must differ.
   */
  protected readonly rows: readonly Row[] = [
    { icon: 'checked', text: 'statistics.jobTypeTotals.labels.totalJobs', count: 'completeCount' },
    {
      icon: 'cash',
      text: 'statistics.jobTypeTotals.labels.cash',
      count: 'cashCount',
      paymentMethod: 'CASH',
    },
    {
      icon: 'card',
      text: 'statistics.jobTypeTotals.labels.card',
      count: 'cardCount',
      paymentMethod: 'CCARD',
    },
    {
      icon: 'user-circle',
      text: 'statistics.jobTypeTotals.labels.account',
      count: 'accountCount',
      paymentMethod: 'ACCOUNT',
    },
  ];

  /**
   * Takes the period at the time of the press. The overlay makes the buttons inert until the state
   * is READY, so the week passed on is the one whose number was pressed. The cash row, for
   * example, sends CASH along with begin, duration and type.
   */
  protected async gotoJobHistory(paymentMethod?: PaymentMethodName): Promise<void> {
    const { begin, duration, type } = this.period();
    await this.navigation.navigateForward(AppRoute.History, {
      queryParams: {
        periodBegin: begin,
        periodDuration: duration,
        periodType: type,
        returnUrl: 'statistics',
        paymentMethod,
      },
    });
  }

  protected load(period: DriverPortalPeriod): Observable<JobStats> {
    return this.statistics.getJobStats(period);
  }
}
