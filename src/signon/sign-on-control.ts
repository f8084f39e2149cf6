import { inject, Injectable } from '@angular/core';
import { defer, Observable, switchMap } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverStateChanges } from '../app/state/driver-state';
import type { HomeTimeChoice } from '../app/state/stored-records';
import type { SignOnResponse } from './sign-on-messages.base';
import { injectLazy } from '../ui/inject-lazy';

/**
 * Ends a shift with its login, and takes it up again with the next. Without the sign-on itself, which the login page
 * need not load.
 */
@Injectable({ providedIn: 'root' })
export class SignOnControl {
  private readonly appState = inject(AppStateService);
  private readonly handler = injectLazy(() => import('./sign-on-handler').then((m) => m.SignOnHandler));
  private readonly deviceStore = inject(DeviceStoreService);
  private wishes: DriverStateChanges = {};
  private homeTime: HomeTimeChoice | null = null;

  /** Ends when the server has answered; fails with a `SignOnFailed`, whose message is for the driver. */
  signOn(): Observable<SignOnResponse> {
    return defer(() => this.handler()).pipe(
      switchMap((handler) => {
        this.appState.setDriverStatus(this.wishes);
        this.deviceStore.setHomeTime(this.homeTime);
        return handler.signOn();
      }),
    );
  }

  async signOff(): Promise<void> {
    const handler = await this.handler();
    const { wantsBookingOn, wantsBreak, onBreak } = this.appState.driverStatus.value;
    this.wishes = { wantsBookingOn, wantsBreak, onBreak };
    this.homeTime = this.deviceStore.homeTime.value;
    await handler.signOff();
  }
}
