import { Injectable, injectAsync } from '@angular/core';
import { defer, Observable, switchMap } from 'rxjs';

import type { SignOnResponse } from './sign-on-messages.base';

/** Signs the driver on and off for the login, whose page opens long before anybody signs on. */
@Injectable({ providedIn: 'root' })
export class SignOnControl {
  private readonly handler = injectAsync(() => import('./sign-on-handler').then((m) => m.SignOnHandler));

  /** Ends when the server has answered; fails with a `SignOnFailed`, whose message is for the driver. */
  signOn(): Observable<SignOnResponse> {
    return defer(() => this.handler()).pipe(switchMap((handler) => handler.signOn()));
  }

  async signOff(): Promise<void> {
    await (await this.handler()).signOff();
  }
}
