import { inject, Injectable } from '@angular/core';
import { Route } from '@angular/router';
import { catchError, defer, delay, EMPTY, filter, Observable, retry, switchMap, take } from 'rxjs';

import { retryWithDelays } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';

/** The sign-on, and an offer that comes with it, have the phone to themselves until then, in milliseconds. */
const patience = 3000;

/**
 * Loads the pages of a job as a shift begins, which a route asks for with `data: forShift`. In a browser they come
 * over the network, and that may be gone when the driver has a passenger on board.
 */
@Injectable({ providedIn: 'root' })
export class ShiftPreloading {
  private readonly isSignedOn = inject(AppStateService).isSignedOn;

  preload({ data }: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (data !== forShift) {
      return EMPTY;
    }
    return this.isSignedOn.pipe(
      filter((isSignedOn) => isSignedOn),
      take(1),
      delay(patience),
      switchMap(() => defer(load).pipe(retry({ delay: retryWithDelays(true, 1000, 5000, 30_000) }))),
      catchError(() => EMPTY),
    );
  }
}

export const forShift = { isForShift: true };
