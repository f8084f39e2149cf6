import { inject, Injectable } from '@angular/core';
import { Route } from '@angular/router';
import { catchError, defer, delay, EMPTY, filter, Observable, retry, switchMap, take } from 'rxjs';

import { retryWithDelays } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';

/** What the driver is waiting for has the phone to itself until then, in milliseconds. */
const patience = 3000;

/**
 * Loads pages before the driver gets to them, as their routes ask for: in a browser they come over the network, and
 * that may be gone when there is a passenger on board.
 */
@Injectable({ providedIn: 'root' })
export class ShiftPreloading {
  private readonly isSignedOn = inject(AppStateService).isSignedOn;
  private readonly activeJob = inject(DeviceStoreService).activeJob;

  preload({ data }: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (data !== forLogin && data !== forShift) {
      return EMPTY;
    }
    // The login leads back to a job that a restart has interrupted.
    const isNext = data === forLogin || !!this.activeJob.value;
    return this.isSignedOn.pipe(
      filter((isSignedOn) => isSignedOn || isNext),
      take(1),
      delay(patience),
      switchMap(() => defer(load).pipe(retry({ delay: retryWithDelays(true, 1000, 5000, 30_000) }))),
      catchError(() => EMPTY),
    );
  }
}

/** For the page that a login opens: it loads while the driver types. */
export const forLogin = { isForLogin: true };

/** For the pages of a job: they load as a shift begins. */
export const forShift = { isForShift: true };
