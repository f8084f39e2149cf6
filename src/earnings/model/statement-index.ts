import dayjs from 'dayjs';

import type { PayStatement } from './pay-statement';

/** The days that statements are looked for in, from the first moment of one to the last of the other. */
export interface StatementWindow {
  readonly start: Date;
  readonly end: Date;
}

/** The statements of one window, newest first. */
export interface StatementIndex extends StatementWindow {
  readonly statements: readonly PayStatement[];
  readonly driverStartDate: Date | null;
  readonly currencySymbol?: string;
  readonly canShowTips: boolean;
}

const windowMonths = 6;

/** The six months up to today. */
export function defaultWindow(): StatementWindow {
  return wholeDays(dayjs().subtract(windowMonths, 'month'), dayjs());
}

/** The window that many windows later, or earlier below 0. */
export function moveWindow({ start, end }: StatementWindow, windows: number): StatementWindow {
  return wholeDays(
    dayjs(start).add(windows * windowMonths, 'month'),
    dayjs(end).add(windows * windowMonths, 'month'),
  );
}

function wholeDays(first: dayjs.Dayjs, last: dayjs.Dayjs): StatementWindow {
  return { start: first.startOf('day').toDate(), end: last.endOf('day').toDate() };
}

/** Nothing lies before the driver's first day; when that was, only the portal knows. */
export function canGoBack({ statements, start, driverStartDate }: StatementIndex, position: number): boolean {
  return !!driverStartDate && (position < statements.length - 1 || start > driverStartDate);
}

export function canGoForward({ end }: StatementIndex, position: number): boolean {
  return position > 0 || end < new Date();
}
