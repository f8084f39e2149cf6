import { inject, Injectable, injectAsync } from '@angular/core';
import { CanActivate, GuardResult, Router } from '@angular/router';
import { AlertController } from '@ionic/angular/alert-controller';
import { TranslateService } from '@ngx-translate/core';

import { LoggingService } from '../logging/logging.service';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';

/** Logs a driver of another fleet out of a shared phone that is locked to one. */
@Injectable({ providedIn: 'root' })
export class LockdownCheckGuard implements CanActivate {
  private readonly logger = inject(LoggingService).getLogger('LockdownCheckGuard');
  private readonly session = inject(AppStateService).session;
  private readonly lockdownDetails = inject(DeviceStoreService).lockdownDetails;
  private readonly login = injectAsync(() =>
    import('../login/login.service').then(({ LoginService }) => LoginService),
  );
  private readonly alerts = inject(AlertController);
  private readonly translate = inject(TranslateService);
  private readonly router = inject(Router);

  async canActivate(): Promise<GuardResult> {
    const fleet = this.session.value?.fleet;
    const locked = this.lockdownDetails.value;
    if (!fleet || !locked?.fleetID || fleet.fleetID === locked.fleetID) {
      return true;
    }
    this.logger.info('canActivate', 'Device locked to fleet', locked.fleetID);
    this.logger.info('canActivate', 'Signing out of', fleet.fleetID);
    const alert = await this.alerts.create({
      message: this.translate.instant('error.websocket.lockdown.regCompleteButWrongFleet', {
        fleetName: locked.fleetName,
      }),
      buttons: [this.translate.instant('common.ok')],
    });
    await alert.present();
    await (await this.login()).logout(true, true);
    return this.router.parseUrl(AppRoute.Login);
  }
}
