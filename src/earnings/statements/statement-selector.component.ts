import { Component, computed, inject, input, output } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import 'dayjs/locale/de';
import 'dayjs/locale/fr';
import advancedFormat from 'dayjs/plugin/advancedFormat';

import { canGoBack, canGoForward, StatementIndex } from '../model/statement-index';
import { StepperComponent } from '../stepper.component';

dayjs.extend(advancedFormat);

/** Names the statement on show, and leads to the older and the newer ones. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the widget's established name
  selector: 'statement-selector',
  imports: [StepperComponent],
  template: `
    <app-stepper
      [text]="statementDescription()"
      [canGoBack]="canGoBack()"
      [canGoForward]="canGoForward()"
      [canShowNewest]="canGoBack() || canGoForward()"
      (back)="back.emit()"
      (forward)="forward.emit()"
      (newest)="newest.emit()"
    />
  `,
})
export class StatementSelectorComponent {
  readonly statementIndex = input.required<StatementIndex | undefined>();
  readonly position = input.required<number>();
  readonly back = output();
  readonly forward = output();
  readonly newest = output();

  private readonly translate = inject(TranslateService);
  private readonly statementDate = this.translate.translate('statistics-detail.periodSelector.statementDate');
  private readonly shortDate = this.translate.translate('statistics-detail.periodSelector.shortDate');

  protected readonly canGoBack = computed(() => {
    const index = this.statementIndex();
    return !!index && canGoBack(index, this.position());
  });
  protected readonly canGoForward = computed(() => {
    const index = this.statementIndex();
    return !!index && canGoForward(index, this.position());
  });
  protected readonly statementDescription = computed(() => {
    const index = this.statementIndex();
    const statement = index?.statements[this.position()];
    return statement
      ? this.describe(statement.cutoffDate, this.statementDate())
      : index
        ? `${this.describe(index.start, this.shortDate())}\u00a0- ${this.describe(index.end, this.shortDate())}`
        : '';
  });

  private describe(date: Date, format: unknown): string {
    return dayjs(date)
      .locale(this.translate.getCurrentLang() ?? 'en')
      .format(String(format));
  }
}
