/*
 * Turns a job into three lists for its template: notes, attributes and charges. Each is computed
 * from the `job` input and the configuration that the base class holds, so a new value of either
 * brings them up to date without a call. Notes come whatever the settings; attributes and charges
 * need `showAttribChargesWithNotes`.
 */
import { Component, computed, inject, LOCALE_ID } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { ChargeCalculationService } from '../faremeter/charge-calculation.service';
import { Charge, ChargeParty } from '../jobs/model/charge';
import { JobDisplayHelpers } from '../jobs/model/job-display-helpers';
import { currencySymbol, formatMoney } from '../jobs/model/money';
import { JobInfoCardComponent } from './job-info-card.component';

/** What the control centre has written about the job, what the job asks for, and what the passenger is to pay. */
@Component({
  selector: 'app-driver-notes-content',
  imports: [TranslatePipe],
  templateUrl: './driver-notes-content.component.html',
  styleUrl: './driver-notes-content.component.css',
})
export class DriverNotesContentComponent extends JobInfoCardComponent {
  private readonly calculator = inject(ChargeCalculationService);
  private readonly locale = inject(LOCALE_ID);

  /**
   * Told apart by text, not by position: `['Gate 4', ' ', 'Gate 4']` with index 2 gives one row,
   * and it is the current one. Missing notes give an empty list.
   */
  protected readonly displayedNotes = computed(() => {
    const { driverNotes, currentDestinationIndex } = this.job();
    // One for a whole journey stands at each of its stops.
    return [...new Set(driverNotes)]
      .filter((note) => note?.trim())
      .map((note) => ({ note, isCurrent: note === driverNotes?.[currentDestinationIndex] }));
  });

  private readonly isWithMore = computed(() => !!this.driverConfig()?.showAttribChargesWithNotes);
  protected readonly attributes = computed(() => (this.isWithMore() && this.job().attributes) || []);

  protected readonly displayedCharges = computed(() => {
    const job = this.job();
    const config = this.config();
    if (!config || !this.isWithMore() || !job.isChargesAvailable(config)) {
      return [];
    }
    // The choice is made from the priced job, so pricing has to come first.
    const priced = this.calculator.getCalculatedJobChargesForDriverNotes(job);
    return JobDisplayHelpers.getJobChargesForDriverNotes(priced, config).map((charge) => ({
      name: charge.name,
      amount: this.getChargeDriverValue(charge),
    }));
  });

  /** Nothing while nobody knows where to, or when it is nothing. */
  private getChargeDriverValue(charge: Charge): string {
    const { initialAsDirectedPricedAtPD, currentStop } = this.job();
    if (initialAsDirectedPricedAtPD && currentStop && JobDisplayHelpers.hasAnAsDirectedStop([currentStop])) {
      return '';
    }
    // A charge without a quantity is worked out for 0, and an amount of 0 is falsy, so it ends as
    // the empty text.
    const amount = this.calculator.calculateCharge(charge, charge.quantity ?? 0, ChargeParty.PASSENGER);
    return amount
      ? `(${formatMoney(amount, currencySymbol(this.driverConfig()?.countryCode), this.locale)})`
      : '';
  }
}
