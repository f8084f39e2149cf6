import dayjs, { ConfigType } from 'dayjs';
import 'dayjs/locale/de';
import 'dayjs/locale/fr';
import calendar from 'dayjs/plugin/calendar';
import localizedFormat from 'dayjs/plugin/localizedFormat';

dayjs.extend(calendar);
dayjs.extend(localizedFormat);

/** A time as people say it, by the formats of their language. It stands by itself, so French days get a capital here. */
export function calendarText(time: ConfigType, formats: object, language: string | null): string {
  const moment = dayjs(time).locale(language ?? 'en');
  const text = moment.calendar(null, formats);
  return text.startsWith(moment.format('dddd')) ? text[0].toLocaleUpperCase() + text.slice(1) : text;
}
