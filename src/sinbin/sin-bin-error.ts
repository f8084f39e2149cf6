import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { distinctUntilChanged, map, Observable, of, startWith, switchMap, takeWhile, timer } from 'rxjs';

import type { HeaderError } from '../app/header/header-error';
import { timeLeft } from './model/time-left';
import { SinBinService } from './sin-bin.service';

const minute = 60_000;

/** The driver is in the sin bin and gets no ordinary work, for as long as the row says. */
export function sinBinError(): Observable<HeaderError | null> {
  const translate = inject(TranslateService);
  const sinBin = inject(SinBinService);
  return sinBin.onSinBinUpdate.pipe(
    map((entry) => entry?.expirySecs),
    distinctUntilChanged(),
    switchMap((expirySecs) => (expirySecs ? countdown(() => sinBin.timeLeft({ expirySecs })) : of(0))),
    map((minutes) => {
      const { key, params } = timeLeft(minutes);
      return minutes > 0
        ? {
            description: 'sinBin.sinBinTimeLeft',
            parameters: { expiry: translate.instant(key, params) as string },
            supportedPages: /^\/home$/,
            iconName: 'hourglass',
            className: 'warning-info',
          }
        : null;
    }),
  );
}

/** The minutes that have begun, down to 0. */
function countdown(timeLeft: () => number): Observable<number> {
  return timer(timeLeft() % minute, minute).pipe(
    startWith(null),
    map(() => Math.max(0, Math.ceil(timeLeft() / minute))),
    takeWhile((minutes) => minutes > 0, true),
  );
}
