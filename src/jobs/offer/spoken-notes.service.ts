/*
 * Builds one text from up to three titled sections: the driver's current notes, the job's
 * attributes and its charges. Each content passes through section, which gives an empty string
 * where there is none, and the empty ones fall away before the rest are joined with spaces.
 * Attributes and charges need showAttribChargesWithNotes; the notes do not depend on it.
 */
import { inject, Injectable, LOCALE_ID } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

import type { DriverConfig } from '../../dispatch/model/driver-config';
import { ChargeCalculationService } from '../../faremeter/charge-calculation.service';
import type { ActiveJob } from '../model/active-job';
import { JobDisplayHelpers } from '../model/job-display-helpers';
import { currencySymbol } from '../model/money';

/** Words what a driver should know about a new job for the phone to say, while the eyes stay on the road. */
@Injectable({ providedIn: 'root' })
export class SpokenNotesService {
  private readonly calculator = inject(ChargeCalculationService);
  private readonly translate = inject(TranslateService);
  private readonly locale = inject(LOCALE_ID);

  /** Empty when there is nothing to say. */
  getSpokenNotes(job: ActiveJob, config: DriverConfig): string {
    const isMore = config.showAttribChargesWithNotes;
    const charges = isMore && job.isChargesAvailable(config.jobConfig) ? this.charges(job, config) : '';
    return [
      this.section('jobNavigation.driverNotes.notesTitle', job.currentDriverNotes),
      this.section('jobNavigation.driverNotes.attribsTitle', isMore && job.attributes?.join(', ')),
      this.section(
        job.isCourier
          ? 'jobNavigation.driverNotes.chargesTitle_courier'
          : 'jobNavigation.driverNotes.chargesTitle',
        charges,
      ),
    ]
      .filter((section) => section)
      .join(' ');
  }

  private charges(job: ActiveJob, config: DriverConfig): string {
    const symbol = currencySymbol(config.countryCode);
    return JobDisplayHelpers.getJobChargesForDriverNotes(job, config.jobConfig)
      .map((charge) => {
        // With a value the text is like "Parking: 2.50", without one the name stands alone, and a
        // charge with neither falls out at the filter below.
        const value = job.getChargeDriverValue(this.calculator, charge, symbol, this.locale);
        return value ? `${charge.name}: ${value}` : charge.name;
      })
      .filter((text) => text)
      .join(', ');
  }

  /**
   * A title translated as "Extras" and the content "A, B" give "Extras. A, B." Since instant does
   * not wait, translations that are not loaded yet leave the key in the text.
   */
  private section(title: string, content: string | false | undefined): string {
    return content ? `${this.translate.instant(title) as string}. ${content}.` : '';
  }
}
