import { inject, Injectable } from '@angular/core';
import { defer, Observable, switchMap } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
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
  private wantedWork = false;

  /** Ends when the server has answered; fails with a `SignOnFailed`, whose message is for the driver. */
  signOn(): Observable<SignOnResponse> {
    return defer(() => this.handler()).pipe(
      switchMap((handler) => {
        this.appState.setDriverStatus({ wantsBookingOn: this.wantedWork });
        return handler.signOn();
      }),
    );
  }

  async signOff(): Promise<void> {
    this.wantedWork = this.appState.driverStatus.value.wantsBookingOn;
    await (await this.handler()).signOff();
  }
}
