import { inject, Injectable } from '@angular/core';
import { CanActivate, GuardResult, Router } from '@angular/router';

import { DriverAccountStatus } from '../backoffice/model/fleet';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';

/** Asks a driver without a fleet for an invite code, once: right after the login. */
@Injectable({ providedIn: 'root' })
export class InviteCheckGuard implements CanActivate {
  private readonly session = inject(AppStateService).session;
  private readonly router = inject(Router);

  canActivate(): GuardResult {
    const session = this.session.value;
    const lacksFleet = session?.driverStatus === DriverAccountStatus.ACTIVE && !session.fleet;
    // While the guards are asked, the router still stands on the page that the driver leaves.
    const hasJustLoggedIn = this.router.url === AppRoute.Login;
    return !(lacksFleet && hasJustLoggedIn) || this.router.parseUrl(AppRoute.Invite);
  }
}
