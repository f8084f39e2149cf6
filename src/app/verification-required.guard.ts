import { inject, Injectable } from '@angular/core';
import { CanActivate, GuardResult, Router } from '@angular/router';

import { DriverAccountStatus } from '../backoffice/model/fleet';
import { LoggingService } from '../logging/logging.service';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';

/** Has a newly registered driver confirm the phone number first. */
@Injectable({ providedIn: 'root' })
export class VerificationRequiredGuard implements CanActivate {
  private readonly logger = inject(LoggingService).getLogger('VerificationRequiredGuard');
  private readonly appState = inject(AppStateService);
  private readonly router = inject(Router);

  canActivate(): GuardResult {
    if (this.appState.session.value?.driverStatus !== DriverAccountStatus.REGISTERED) {
      return true;
    }
    if (this.appState.isSignedOn.value) {
      this.logger.warn('canActivate', 'Registration state not verified but signed on');
      return true;
    }
    return this.router.parseUrl(AppRoute.PhoneConfirm);
  }
}
