import { Component, computed, inject, model } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

import type { DriverPortalPeriod } from '../backoffice/model/driver-portal';
import { describeWeek, reportingWeek, weeksAgo } from './model/reporting-week';
import { StepperComponent } from './stepper.component';

/** Steps through calendar weeks, up to the present one. */
@Component({
  selector: 'app-period-selector',
  imports: [StepperComponent],
  template: `
    <app-stepper
      [text]="periodDescription()"
      [canGoForward]="weekOffset() > 0"
      (back)="show(weekOffset() + 1)"
      (forward)="show(weekOffset() - 1)"
    />
  `,
})
export class PeriodSelectorComponent {
  readonly period = model.required<DriverPortalPeriod>();

  private readonly translate = inject(TranslateService);
  private readonly sameWeek = this.translate.translate('statistics.periodSelector.sameWeek');
  private readonly lastWeek = this.translate.translate('statistics.periodSelector.lastWeek');
  private readonly dateRange = this.translate.translate('statistics.periodSelector.dateRange');

  protected readonly weekOffset = computed(() => weeksAgo(this.period()));
  protected readonly periodDescription = computed(() => {
    const texts = [this.sameWeek(), this.lastWeek()].map(String);
    return texts[this.weekOffset()] ?? describeWeek(this.period(), String(this.dateRange()));
  });

  /** The week as it is counted today, also on a page that was opened yesterday. */
  protected show(weekOffset: number): void {
    this.period.set(reportingWeek(weekOffset));
  }
}
