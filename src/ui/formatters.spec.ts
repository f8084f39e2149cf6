/*
 * Checks how durations, calendar times and distances are written for a language or locale. The
 * pipes are built by hand inside an injection context, because they inject what they depend on,
 * while the distance service comes from the test injector with a locale set for each row.
 */
import { LOCALE_ID } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';

import { CalendarTimePipe } from './calendar-time.pipe';
import { DurationPipe } from './duration.pipe';
import { LocaleDistanceService } from './locale-distance.service';

describe('DurationPipe', () => {
  // The rows cover the sign, rounding that carries into the minutes, minutes beyond 59 when hours
  // are left out, and hours that vanish when they are zero.
  it.each([
    [0, false, '00:00'],
    [65, false, '01:05'],
    [-90, false, '-01:30'],
    [3725, false, '62:05'],
    [3725, true, '1:02:05'],
    [3600, true, '1:00:00'],
    [3599, true, '59:59'],
    [59.6, false, '01:00'],
    ['65', false, null],
    [NaN, false, null],
  ])('writes %s seconds (with hours: %s) as %s', (seconds, includeHours, text) => {
    const pipe = TestBed.runInInjectionContext(() => new DurationPipe());
    expect(pipe.transform(seconds, { includeHours })).toBe(text);
  });
});

describe('CalendarTimePipe', () => {
  beforeEach(() => {
    // Only Date is faked, so real timers keep running. The clock stands at noon on 15 May 2030, as
    // months count from 0.
    vi.useFakeTimers({ now: new Date(2030, 4, 15, 12), toFake: ['Date'] });
    TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  });

  const formats = {
    sameDay: '[Today at] LT',
    nextDay: '[Tomorrow at] LT',
    nextWeek: 'dddd [at] LT',
    lastDay: '[Yesterday at] LT',
    lastWeek: '[last] dddd [at] LT',
    sameElse: 'DD/MM [at] LT',
  };

  // The 21st is six days ahead and still goes by its weekday; the 22nd is seven ahead and falls to
  // the plain date.
  it.each([
    [15, 15, 'Today at 3:05 PM'],
    [14, 13, 'Yesterday at 1:05 PM'],
    [16, 0, 'Tomorrow at 12:05 AM'],
    [21, 9, 'Tuesday at 9:05 AM'],
    [9, 9, 'last Thursday at 9:05 AM'],
    [22, 9, '22/05 at 9:05 AM'],
  ])('tells 15 May from day %s, hour %s as "%s"', (day, hour, text) => {
    const translate = TestBed.inject(TranslateService);
    const pipe = TestBed.runInInjectionContext(() => new CalendarTimePipe());
    expect(pipe.transform(0)).toBeNull();

    translate.setTranslation('en', { calendar: formats });
    translate.use('en');
    expect(pipe.transform(new Date(2030, 4, day, hour, 5).getTime())).toBe(text);
  });

  it('speaks the language of the app', () => {
    const translate = TestBed.inject(TranslateService);
    const pipe = TestBed.runInInjectionContext(() => new CalendarTimePipe());
    translate.setTranslation('de', { calendar: { ...formats, nextWeek: 'dddd [um] LT' } });
    translate.use('de');
    expect(pipe.transform('2030-05-21T15:05:00')).toBe('Dienstag um 15:05');
  });
});

describe('LocaleDistanceService', () => {
  // 10 km / 1.609344 is 6.2137, so 6.21 miles; 5 miles are 8.0467 km, so 8.05. In German only the
  // rounding applies.
  it.each([
    ['en-US', 10, 6.21, 5, 8.05, 'settings.autoBid.miles'],
    ['de-DE', 7.456, 7.46, 5, 5, 'settings.autoBid.kilometers'],
  ])('converts in %s', (locale, kilometres, localized, distance, back, unit) => {
    TestBed.configureTestingModule({ providers: [{ provide: LOCALE_ID, useValue: locale }] });
    const service = TestBed.inject(LocaleDistanceService);
    expect(service.convertToLocalizedDistance(kilometres)).toBe(localized);
    expect(service.convertFromLocalizedDistance(distance)).toBe(back);
    expect(service.localizedUnit).toBe(unit);
  });
});
