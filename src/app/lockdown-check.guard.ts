/*
 * Compares the fleet in the session with the one the phone is locked to, and lets the navigation
 * pass unless both are known and differ. On a mismatch it logs both fleets, shows an alert, logs
 * the driver out and sends the navigation to the login page, each step after the one before.
 */
import { inject, Injectable } from '@angular/core';
import { CanActivate, GuardResult, Router } from '@angular/router';

import { LoggingService } from '../logging/logging.service';
import { LoginService } from '../login/login.service';
import { AlertPresenterService } from './alerts/alert-presenter.service';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';

/** Logs a driver of another fleet out of a shared phone that is locked to one. */
@Injectable({ providedIn: 'root' })
export class LockdownCheckGuard implements CanActivate {
  private readonly logger = inject(LoggingService).getLogger('LockdownCheckGuard');
  private readonly session = inject(AppStateService).session;
  private readonly lockdownDetails = inject(DeviceStoreService).lockdownDetails;
  private readonly router = inject(Router);
  private readonly alerts = inject(AlertPresenterService);
  private readonly loginService = inject(LoginService);

  async canActivate(): Promise<GuardResult> {
    const fleet = this.session.value?.fleet;
    const locked = this.lockdownDetails.value;
    // A missing session, fleet or lock counts as a pass, so a phone without a lock takes drivers
    // of every fleet.
    if (!fleet || !locked?.fleetID || fleet.fleetID === locked.fleetID) {
      return true;
    }
    this.logger.info('canActivate', 'Device locked to fleet', locked.fleetID);
    this.logger.info('canActivate', 'Signing out of', fleet.fleetID);
    await this.alerts.show({
      message: {
        key: 'error.websocket.lockdown.regCompleteButWrongFleet',
        params: { fleetName: locked.fleetName },
      },
    });
    await this.loginService.logout(true, true);
    // A UrlTree makes the router go to the login page; false would merely cancel the navigation.
    return this.router.parseUrl(AppRoute.Login);
  }
}
