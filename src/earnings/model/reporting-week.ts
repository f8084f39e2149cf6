import dayjs from 'dayjs';

import { DriverPortalPeriod, ReportPeriod } from '../../backoffice/model/driver-portal';

/** A calendar week, from its Monday on, as the driver portal counts: in days before today. */
export function reportingWeek(weeksAgo: number): DriverPortalPeriod {
  const daysSinceMonday = (dayjs().day() + 6) % 7;
  return { begin: daysSinceMonday + 7 * weeksAgo, duration: 7, type: ReportPeriod.DAY };
}

export function weeksAgo({ begin, duration }: DriverPortalPeriod): number {
  return Math.floor(begin / duration);
}

/** Fills in the two dates of a text such as "[DD/MM/YY] - [DD/MM/YY]". */
export function describeWeek({ begin, duration }: DriverPortalPeriod, text: string): string {
  const start = dayjs().subtract(begin, 'day');
  const days = [start, start.add(duration - 1, 'day')];
  return text.replace(/\[(.*?)\]/g, (_, pattern: string) => days.shift()?.format(pattern) ?? '');
}
