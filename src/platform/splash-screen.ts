import { inject, Injectable } from '@angular/core';
import { SplashScreen as NativeSplashScreen } from '@capacitor/splash-screen';

import { Platform } from './platform';

/** The picture that the phone shows over the app until it is told that the app can be used. */
@Injectable({ providedIn: 'root' })
export class SplashScreen {
  private readonly platform = inject(Platform);

  async hide(): Promise<void> {
    if (this.platform.isDevice) {
      await NativeSplashScreen.hide();
    }
  }
}
