/*
 * Looks up when the driver's sin bin entry for the current fleet expires and turns that into a row
 * that counts down by the minute. Each new expiry replaces the running countdown, while a session
 * change that leaves the expiry as it was doesn't restart it.
 */
import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  combineLatest,
  distinctUntilChanged,
  map,
  Observable,
  of,
  startWith,
  switchMap,
  takeWhile,
  timer,
} from 'rxjs';

import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import type { HeaderError } from './header-error';

const minute = 60_000;

/** The driver is in the sin bin and gets no ordinary work, for as long as the row says. */
export function sinBinError(): Observable<HeaderError | null> {
  const translate = inject(TranslateService);
  const { sinBinUsers, user } = inject(DeviceStoreService);
  return combineLatest([sinBinUsers, user, inject(AppStateService).session]).pipe(
    map(([entries, driver, session]) =>
      driver?.id && session?.fleet ? entries?.[driver.id]?.[session.fleet.fleetID]?.expirySecs : undefined,
    ),
    distinctUntilChanged(),
    switchMap((expirySecs) => (expirySecs ? minutesUntil(expirySecs * 1000) : of(0))),
    map((minutes) =>
      minutes > 0
        ? {
            description: 'sinBin.sinBinTimeLeft',
            parameters: { expiry: translate.instant(...duration(minutes)) as string },
            supportedPages: /^\/home$/,
            iconName: 'hourglass',
            className: 'notice',
          }
        : null,
    ),
  );
}

/** The minutes that have begun, down to 0. */
function minutesUntil(time: number): Observable<number> {
  // The first tick falls on the next full minute before the end. With 150 seconds left it shows 3
  // at once, 2 after 30 seconds, 1 after 90 and 0 after 150, which is still let through so that
  // the row goes.
  return timer((time - Date.now()) % minute, minute).pipe(
    startWith(null),
    map(() => Math.max(0, Math.ceil((time - Date.now()) / minute))),
    takeWhile((minutes) => minutes > 0, true),
  );
}

/**
 * 45 gives only minutes, 120 only hours, 135 gives 2 hours and 15 minutes.
 */
function duration(minutes: number): [string, object] {
  const parts = { hours: Math.floor(minutes / 60), mins: minutes % 60 };
  return [!parts.hours ? 'sinBin.mins' : parts.mins ? 'sinBin.hoursMins' : 'sinBin.hours', parts];
}
