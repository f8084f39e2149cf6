import { inject, Injectable } from '@angular/core';
import { CanActivate, GuardResult, Router } from '@angular/router';

import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { AppRoute } from './app-route';

/** Lets only a driver who is logged in pass; any other one is sent to log in, or to register. */
@Injectable({ providedIn: 'root' })
export class LoggedOnGuard implements CanActivate {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly router = inject(Router);

  canActivate(): GuardResult {
    return this.appState.isLoggedOn.value || this.router.parseUrl(this.signInRoute);
  }

  /** Where a driver who is not logged in begins. */
  get signInRoute(): AppRoute {
    if (!this.appState.isWhitelabelApp) {
      return AppRoute.Login;
    }
    return this.deviceStore.user.value?.id ? AppRoute.NewUiLogin : AppRoute.NewUiSignup;
  }
}
