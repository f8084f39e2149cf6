/*
 * Formats a count of seconds as clock text with the locale's digits, and gives null for anything
 * that is not a number.
 */
import { inject, LOCALE_ID, Pipe, PipeTransform } from '@angular/core';

/** Seconds as a clock shows them: 62:05, or 1:02:05 with `includeHours`. */
@Pipe({ name: 'duration' })
export class DurationPipe implements PipeTransform {
  private readonly digits = new Intl.NumberFormat(inject(LOCALE_ID), { minimumIntegerDigits: 2 });

  transform(seconds: unknown, { includeHours = false } = {}): string | null {
    if (typeof seconds !== 'number' || isNaN(seconds)) {
      return null;
    }
    // Rounding comes before the split, so 59.6 becomes 60 and reads 01:00, not 00:60.
    const total = Math.round(Math.abs(seconds));
    const hours = includeHours ? Math.floor(total / 3600) : 0;
    const minutes = Math.floor(total / 60) - hours * 60;
    return (
      (seconds < 0 ? '-' : '') +
      (hours ? `${hours}:` : '') +
      `${this.digits.format(minutes)}:${this.digits.format(total % 60)}`
    );
  }
}
