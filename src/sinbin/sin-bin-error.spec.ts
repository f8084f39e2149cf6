/*
 * Follows the row that tells a driver how long the sin bin lasts, under a clock fixed at noon.
 * `left` collects the expiry text of each row, or null where there is no row. The subscription
 * starts before a test sets an entry, so the list begins with null.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';

import english from '../assets/i18n/en.json';
import type { Fleet } from '../backoffice/model/fleet';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { SinBinEntry } from '../app/state/stored-records';
import { sinBinError } from './sin-bin-error';

describe('sinBinError', () => {
  const now = new Date('2026-01-05T12:00:00Z');
  let left: (string | null)[];

  beforeEach(() => {
    vi.useFakeTimers({ now });
    TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en' })] });
    TestBed.inject(TranslateService).setTranslation('en', english);
    TestBed.inject(DeviceStoreService).setUser({ id: 5 });
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet: { fleetID: 7 } as Fleet });
    left = [];
    TestBed.runInInjectionContext(sinBinError).subscribe((row) =>
      left.push(row && (row.parameters as { expiry: string }).expiry),
    );
  });
  afterEach(() => vi.useRealTimers());

  function setEntry(seconds: number, fleet = 7): void {
    // The expiry is in seconds since 1970. Zero stays zero and stands for no expiry, instead of
    // becoming the present moment.
    const entry = { expirySecs: seconds && now.getTime() / 1000 + seconds } as SinBinEntry;
    TestBed.inject(DeviceStoreService).setSinBinUsers({ 5: { [fleet]: entry } });
  }

  // Minutes are rounded up: 59 seconds give 1, and 3700 give 62, which reads as 1 hour 2 minutes.
  it.each([
    [59, '1 Min'],
    [3600, '1 Hr'],
    [3700, '1 Hr 2 Min'],
  ])('words %i seconds', (seconds, text) => {
    setEntry(seconds);
    expect(left).toEqual([null, text]);
  });

  it('counts down and goes', () => {
    setEntry(100);
    vi.advanceTimersByTime(99_000);
    // 100 seconds start as 2 minutes and turn to 1 when 60 are left. A text that stays the same
    // isn't emitted again.
    expect(left).toEqual([null, '2 Min', '1 Min']);
    vi.advanceTimersByTime(1000);
    expect(left.at(-1)).toBeNull();
    // No timer may keep running once the time is up.
    expect(vi.getTimerCount()).toBe(0);
  });

  it('goes when the control centre takes the driver out, and is none of another fleet', () => {
    setEntry(100);
    setEntry(0);
    expect(left).toEqual([null, '2 Min', null]);
    // The session is for fleet 7, so an entry under fleet 8 must not bring the row back.
    setEntry(100, 8);
    expect(left.at(-1)).toBeNull();
  });
});
