/*
 * Yields a header row while there is a session without a fleet, and null otherwise, also before
 * any session exists.
 */
import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { map, Observable } from 'rxjs';

import { AppRoute } from '../routing/app-route';
import { AppStateService } from '../state/app-state.service';
import type { HeaderError } from './header-error';

/** A driver without a fleet gets no work; an invite code leads into one. */
export function noFleetError(): Observable<HeaderError | null> {
  // Injected here and not in the handler, because a tap comes long after the injection context of
  // this call is gone.
  const navigation = inject(NavController);
  const error: HeaderError = {
    description: 'error.fleetInviteCodeRequired',
    supportedPages: /\/home/,
    className: 'notice',
    handler: () => navigation.navigateForward(AppRoute.Invite),
  };
  return inject(AppStateService).session.pipe(map((session) => (session && !session.fleet ? error : null)));
}
