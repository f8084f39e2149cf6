import { inject, Pipe, PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import 'dayjs/locale/de';
import 'dayjs/locale/fr';
import calendar from 'dayjs/plugin/calendar';

dayjs.extend(calendar);

/** A day, given as YYYY-MM-DD, as people call it within a week: "Today", "Monday". Impure, because today ends. */
@Pipe({ name: 'calendarDay', pure: false })
export class CalendarDayPipe implements PipeTransform {
  private readonly translate = inject(TranslateService);
  private readonly formats = this.translate.translate('dayOfTheWeek');

  transform(day: string): string | null {
    const formats = this.formats();
    return typeof formats === 'object'
      ? dayjs(day)
          .locale(this.translate.getCurrentLang() ?? 'en')
          .calendar(null, formats)
      : null;
  }
}
