/*
 * Turns the job statistics of the period into two blocks, one for offers taken and one for jobs
 * finished, with a percentage, a bar and two counts apiece. The base class calls load and puts the
 * answer into figures; blocks is derived from that signal, and the template loops over it inside
 * the overlay. A retry in the overlay comes back as reload, which makes the base class call load
 * again.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Observable } from 'rxjs';

import type { DriverPortalPeriod } from '../../backoffice/model/driver-portal';
import { appLocale } from '../../ui/app-locale';
import { PluralPipe } from '../../ui/plural.pipe';
import { knownCurrency, showAmount } from '../model/amount';
import { PeriodWidgetBase } from './period-widget-base';
import { JobStats, StatisticsService } from './statistics.service';
import { WidgetOverlayComponent } from './widget-overlay.component';

/** How many offers the driver took, and how many of those jobs came to their end. */
@Component({
  selector: 'app-job-offer-stats',
  imports: [PluralPipe, TranslatePipe, WidgetOverlayComponent],
  template: `
    <app-widget-overlay [state]="state()" (reload)="reload()">
      @for (block of blocks(); track block.header) {
        <section>
          <h2>
            <strong>{{ block.rate }}%</strong> {{ block.header | translate }}
          </h2>
          <progress max="100" [value]="block.percent" [attr.aria-label]="block.header | translate"></progress>
          <div>
            @for (count of block.counts; track count.text) {
              <span>
                <b>{{ count.value }}</b> {{ count.text | plural: count.value | translate }} {{ count.worth }}
              </span>
            }
          </div>
        </section>
      }
    </app-widget-overlay>
  `,
  styleUrl: './job-offer-stats.component.css',
})
export class JobOfferStatsComponent extends PeriodWidgetBase<JobStats> {
  private readonly statistics = inject(StatisticsService);

  /**
   * While figures is undefined an empty object stands in, so both blocks are laid out under the
   * overlay before an answer comes and after a failure. Percent falls back to 0 because a progress
   * element takes finite numbers alone, whereas rate may stay undefined and then prints nothing
   * before the % sign. With acceptPercent 87.5 the bar stands at 87.5 and the heading has the same
   * number in the app's notation. A rejectValue of 0 leaves the brackets out.
   */
  protected readonly blocks = computed(() => {
    const stats = this.figures() ?? {};
    const { acceptPercent, completePercent, rejectValue } = stats;
    return [
      {
        header: 'statistics.jobOfferStats.acceptedHeader',
        percent: acceptPercent ?? 0,
        rate: acceptPercent?.toLocaleString(appLocale),
        counts: [
          { text: 'statistics.jobOfferStats.labels.acceptCount', value: stats.acceptCount },
          {
            text: 'statistics.jobOfferStats.labels.rejectCount',
            value: stats.rejectCount,
            worth: rejectValue ? `(${showAmount(rejectValue, knownCurrency(stats.curSym))})` : '',
          },
        ],
      },
      {
        header: 'statistics.jobOfferStats.completedHeader',
        percent: completePercent ?? 0,
        rate: completePercent?.toLocaleString(appLocale),
        counts: [
          { text: 'statistics.jobOfferStats.labels.completeCount', value: stats.completeCount },
          { text: 'statistics.jobOfferStats.labels.cancelCount', value: stats.cancelCount },
        ],
      },
    ];
  });

  protected load(period: DriverPortalPeriod): Observable<JobStats> {
    return this.statistics.getJobStats(period);
  }
}
