import { inject, Pipe, PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

import { calendarText } from '../../ui/calendar-text';

/** A day, given as YYYY-MM-DD, as people call it within a week: "Today", "Monday". Impure, because today ends. */
@Pipe({ name: 'calendarDay', pure: false })
export class CalendarDayPipe implements PipeTransform {
  private readonly translate = inject(TranslateService);
  private readonly formats = this.translate.translate('dayOfTheWeek');

  transform(day: string): string | null {
    const formats = this.formats();
    return typeof formats === 'object' ? calendarText(day, formats, this.translate.getCurrentLang()) : null;
  }
}
