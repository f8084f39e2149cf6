import { Component, computed, inject, input, LOCALE_ID } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { ChargeCalculationService } from '../../faremeter/charge-calculation.service';
import { hasVoucher } from '../../jobcard/model/job-options';
import { StopListItemComponent } from '../../ui/stop-list-item.component';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import type { JobConfig } from '../model/job-config';
import { JobDisplayHelpers } from '../model/job-display-helpers';
import { JobProgression, PaymentMethod, StopOrder } from '../model/job-record';
import { currencySymbol, formatMoney } from '../model/money';
import { StopAddressPipe } from '../stop-address.pipe';
import { OfferedJob, offeredCharges } from './offered-charges';

/** What the driver may know of a job before answering, which is the fleet's choice. */
@Component({
  selector: 'app-job-offer-detail',
  imports: [StopAddressPipe, StopListItemComponent, SvgIconComponent, TranslatePipe],
  templateUrl: './job-offer-detail.component.html',
  styleUrl: './job-offer-detail.component.css',
  host: { '[class]': 'size()' },
})
export class JobOfferDetailComponent {
  readonly jobOffer = input.required<OfferedJob>();
  readonly configuration = input.required<JobConfig>();

  private readonly calculator = inject(ChargeCalculationService);
  private readonly locale = inject(LOCALE_ID);

  protected readonly onOffer = JobProgression.OFFER;
  protected readonly pickup = StopOrder.PICKUP;
  protected readonly via = StopOrder.VIA;
  protected readonly stopLabels = {
    [StopOrder.PICKUP]: 'jobNavigation.stop.pickup',
    [StopOrder.VIA]: 'jobNavigation.stop.via',
    [StopOrder.DROPOFF]: 'jobNavigation.stop.dropoff',
  };

  protected readonly displayedStops = computed(() => {
    const { showPickup, showDest } = this.configuration();
    return (this.jobOffer().stops ?? []).filter(({ order }) =>
      order === StopOrder.DROPOFF ? showDest : showPickup,
    );
  });

  /** All stops are written in one size: the largest in which they fit a small screen. */
  protected readonly size = computed(() => {
    const lengths = this.displayedStops().map(({ address, postcode }) => `${address}, ${postcode}`.length);
    const room = lengths.reduce((sum, length) => sum + Math.max(length, 20), 0);
    return room <= 60 ? 'large' : room <= 90 ? 'medium' : 'small';
  });

  /** Each movement of a shared job has its own passenger and fare, so the job as a whole has none. */
  private readonly ride = computed(() => (this.jobOffer().isSharedJob ? undefined : this.jobOffer()));

  protected readonly displayedCharges = computed(() => {
    const ride = this.ride();
    return ride ? offeredCharges(ride, this.configuration(), this.calculator) : [];
  });

  protected readonly showsTotalOnly = computed(
    () =>
      this.configuration().hideCreditCardAccountCharges &&
      this.ride()?.paymentMethod === PaymentMethod.CARD &&
      this.displayedCharges().length > 0,
  );

  protected readonly total = computed(() =>
    this.displayedCharges().reduce((total, { amount }) => total + amount, 0),
  );
  protected readonly isMetered = computed(() =>
    this.displayedCharges().some(({ source }) => source === 'meter'),
  );

  protected readonly payment = computed(() => {
    const ride = this.configuration().showPaymentMethod ? this.ride() : undefined;
    const label = JobDisplayHelpers.paymentMethodLabel(ride);
    return label && { label, icon: JobDisplayHelpers.paymentMethodIcon(ride) ?? '' };
  });

  protected readonly passenger = computed(
    () => this.configuration().showPassengerName && this.ride()?.passengers?.at(0)?.name,
  );

  protected readonly hasVoucher = computed(
    () => this.configuration().showVoucherCharges && hasVoucher(this.jobOffer()),
  );

  protected readonly attributes = computed(
    () => (this.configuration().showAttributes && this.jobOffer().attributes) || [],
  );

  protected readonly notes = computed(() =>
    this.configuration().showNotes
      ? (this.jobOffer().driverNotes ?? []).filter((note) => note != null).join('\n')
      : '',
  );

  protected readonly isBlank = computed(
    () =>
      this.displayedStops().length + this.displayedCharges().length + this.attributes().length === 0 &&
      !(this.payment() || this.passenger() || this.hasVoucher() || this.notes()),
  );

  protected money(amount: number): string {
    return formatMoney(amount, currencySymbol(this.configuration().countryCode), this.locale);
  }
}
