import { Location } from '@angular/common';
import { ErrorHandler, inject, Injectable, isDevMode } from '@angular/core';
import { Router } from '@angular/router';

import { Platform } from '../platform/platform';
import { SplashScreen } from '../platform/splash-screen';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';
import { Texts } from './texts';
import { injectLazy, untilLoaded } from '../ui/inject-lazy';

/** When the splash screen goes, whatever still hangs behind it. */
const SPLASH_TIME_LIMIT = 10_000;

/** The registration, opened by a link that holds a fleet's invite code. */
const invitation = /^\/signup(?:\/|\/phone)?\?(?:.*&)?code=./;

/** Takes the app from an empty page to the driver's first screen, and wakes what works from then on. */
@Injectable({ providedIn: 'root' })
export class LaunchService {
  private readonly platform = inject(Platform);
  private readonly splashScreen = inject(SplashScreen);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly texts = inject(Texts);
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly errors = inject(ErrorHandler);
  /** They bring half the app with them, which the first screen need not wait for. */
  private readonly startup = injectLazy(() => import('./startup.service').then((m) => m.StartupService));

  async launch(): Promise<void> {
    const splashLimit = setTimeout(() => void this.splashScreen.hide(), SPLASH_TIME_LIMIT);
    await this.platform.ready();
    this.appState.setSession({ appStartTimeStamp: new Date() });
    await Promise.all([this.texts.load(), this.attempt(() => this.deviceStore.loadFromStore())]);
    this.deviceStore.watchChanges();
    await this.attempt(() => this.openFirstPage());
    await this.attempt(async () => (await untilLoaded(this.startup)).onReady());
    clearTimeout(splashLimit);
    await this.splashScreen.hide();
  }

  /**
   * The app opens at its start, whatever page a browser last showed: nobody is logged in yet. Only a fleet's invitation
   * stays, because its code goes along to the page that joins the fleet.
   */
  private async openFirstPage(): Promise<void> {
    if (isDevMode() || invitation.test(this.location.path())) {
      // Who works on a page wants to see it again.
      this.router.initialNavigation();
    } else {
      await this.router.navigateByUrl(AppRoute.Launch, { replaceUrl: true });
    }
  }

  /** A step that fails is reported, and the launch goes on without it. */
  private async attempt(step: () => Promise<unknown>): Promise<void> {
    try {
      await step();
    } catch (error) {
      this.errors.handleError(error);
    }
  }
}
