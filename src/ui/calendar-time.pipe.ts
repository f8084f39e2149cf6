import { inject, Pipe, PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs, { ConfigType } from 'dayjs';
import 'dayjs/locale/de';
import 'dayjs/locale/fr';
import calendar from 'dayjs/plugin/calendar';
import localizedFormat from 'dayjs/plugin/localizedFormat';

dayjs.extend(calendar);
dayjs.extend(localizedFormat);

/** A time as people say it: "Today at 3:05 PM". Impure, because today ends while a list is on screen. */
@Pipe({ name: 'calendarTime', pure: false })
export class CalendarTimePipe implements PipeTransform {
  private readonly translate = inject(TranslateService);
  private readonly formats = this.translate.translate('calendar');

  transform(time: ConfigType): string | null {
    const formats = this.formats();
    if (typeof formats !== 'object') {
      return null;
    }
    return dayjs(time)
      .locale(this.translate.getCurrentLang() ?? 'en')
      .calendar(null, formats);
  }
}
