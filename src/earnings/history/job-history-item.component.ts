/*
 * Shows a single past job from its record and the currency symbol it is given. Each text is
 * computed from those inputs, and an empty or missing one makes the template leave out its
 * element, so a job without status, earnings or a known payment method simply shows less.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

import { PaymentTypeFlag } from '../../backoffice/model/driver-portal';
import { StopListItemComponent } from '../../ui/stop-list-item.component';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import { showAmount } from '../model/amount';
import { JobHistoryEntry, JobHistoryStop, pickupMoment } from '../model/job-history';
import { paymentMethods } from './payment-methods';

/** One past job: when and where it went, and what it brought. */
@Component({
  selector: 'app-job-history-item',
  imports: [StopListItemComponent, SvgIconComponent],
  template: `
    <header>
      <strong>#{{ job().jobID }}</strong>
      <time>{{ time() }}</time>
      @if (status(); as status) {
        <span class="status">{{ status }}</span>
      }
    </header>
    <div class="stops">
      <app-stop-list-item icon="on-route" [join]="true"
        ><span>{{ addressOf(job().pickup) }}</span></app-stop-list-item
      >
      <app-stop-list-item icon="final"
        ><span>{{ addressOf(job().dropoff) }}</span></app-stop-list-item
      >
    </div>
    <div class="earnings" [class.unverified]="job().needsVerification">
      @if (earnings(); as earnings) {
        <strong [class.earned]="isEarned()">{{ earnings }}</strong>
      }
      @if (iconForPaymentMethod(); as icon) {
        <svg-icon [name]="icon" />
      }
    </div>
  `,
  styleUrl: './job-history-item.component.css',
})
export class JobHistoryItemComponent {
  readonly job = input.required<JobHistoryEntry>();
  readonly currSym = input<string>();

  private readonly translate = inject(TranslateService);

  /**
   * Falls back to English while no language is set; the pattern itself comes from the
   * translations.
   */
  protected readonly time = computed(() =>
    pickupMoment(this.job())
      .locale(this.translate.getCurrentLang() ?? 'en')
      .format(this.translate.instant('history.timeFormat') as string),
  );
  protected readonly status = computed(() => {
    const { status } = this.job();
    // Only a status other than complete is worth showing, in whatever case it is written. The
    // empty text hides it.
    return status?.toUpperCase() === 'COMPLETE' ? '' : status;
  });
  protected readonly earnings = computed(() => {
    const { earnings } = this.job();
    // Tests the type and not the truth of the value, so that earnings of 0 still count as an
    // amount. Only amounts above zero get a plus: 12.5 does, 0 does not.
    return typeof earnings === 'number'
      ? (earnings > 0 ? '+' : '') + showAmount(earnings, this.currSym())
      : '';
  });
  /**
   * Missing earnings become NaN here, which is not above zero, so they do not count as earned.
   */
  protected readonly isEarned = computed(
    () => !this.job().needsVerification && Number(this.job().earnings) > 0,
  );
  /**
   * The job holds the number of a flag, while the list goes by names, so each name is translated
   * to its flag before comparing. No match means no icon.
   */
  protected readonly iconForPaymentMethod = computed(
    () => paymentMethods.find(({ name }) => PaymentTypeFlag[name] === this.job().paymentMethod)?.icon,
  );

  protected addressOf(stop: JobHistoryStop | undefined): string {
    // Empty parts are dropped before joining, so a stop without a postcode has no comma left at
    // its end, and a missing stop gives an empty text.
    return [stop?.address, stop?.postcode].filter(Boolean).join(', ');
  }
}
