import { inject, Pipe, PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { ConfigType } from 'dayjs';

import { calendarText } from './calendar-text';

/** A time as people say it, "Today at 3:05 PM", or by its day alone, "Today". Impure, because today ends while a list is on screen. */
@Pipe({ name: 'calendarTime', pure: false })
export class CalendarTimePipe implements PipeTransform {
  private readonly translate = inject(TranslateService);
  private readonly timeFormats = this.translate.translate('calendar');
  private readonly dayFormats = this.translate.translate('calendarDay');

  transform(time: ConfigType, { isDay = false } = {}): string | null {
    const formats = isDay ? this.dayFormats() : this.timeFormats();
    return typeof formats === 'object' ? calendarText(time, formats, this.translate.getCurrentLang()) : null;
  }
}
