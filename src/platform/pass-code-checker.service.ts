import { inject, Injectable } from '@angular/core';

import { Platform } from './platform';

/** A password may be remembered only on a phone that others cannot simply pick up and use. */
@Injectable({ providedIn: 'root' })
export class PassCodeCheckerService {
  private readonly platform = inject(Platform);

  /** Whether the phone has a screen lock, asked anew each time. A browser has none. */
  get isPassCodeEnabled(): Promise<boolean> {
    return this.hasScreenLock().catch(() => false);
  }

  private async hasScreenLock(): Promise<boolean> {
    await this.platform.ready();
    if (!this.platform.isDevice) {
      return false;
    }
    // The login page, which opens first, seldom asks.
    const { BiometricAuth } = await import('@aparajita/capacitor-biometric-auth');
    return (await BiometricAuth.checkBiometry()).deviceIsSecure;
  }
}
