import { Location } from '@angular/common';
import { ErrorHandler, inject, Injectable, isDevMode, signal } from '@angular/core';
import { Router } from '@angular/router';
import { defer, filter, retry } from 'rxjs';

import { Platform } from '../platform/platform';
import { SplashScreen } from '../platform/splash-screen';
import { showStoredLook } from '../settings/stored-look';
import type { ShiftServices } from '../signon/shift-services';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';
import { Texts } from './texts';
import { injectLazy, untilLoaded } from '../ui/inject-lazy';
import { firstValue, retryWithDelays } from '../ui/streams';

/** When the splash screen goes, whatever still hangs behind it. */
const SPLASH_TIME_LIMIT = 10_000;

/** The registration, opened by a link that holds a fleet's invite code. */
const invitation = /^\/signup(?:\/|\/phone)?\?(?:.*&)?code=./;

/** Takes the app from an empty page to the driver's first screen, and wakes what works from then on. */
@Injectable({ providedIn: 'root' })
export class LaunchService implements ShiftServices {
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
  private onStarted!: () => void;
  readonly started = new Promise<void>((resolve) => (this.onStarted = resolve));

  /** The phone doesn't give out what is stored on it. */
  readonly isStorageFailing = signal(false);

  async launch(): Promise<void> {
    const splashLimit = setTimeout(() => void this.splashScreen.hide(), SPLASH_TIME_LIMIT);
    await this.platform.ready();
    this.appState.setSession({ appStartTimeStamp: new Date() });
    await Promise.all([this.texts.load(), this.loadStoredState()]);
    await this.attempt(async () => showStoredLook(this.deviceStore.devicePreferences.value));
    this.deviceStore.watchChanges();
    this.appState.session.pipe(filter((session) => !!session?.jwt)).subscribe(() => {
      this.deviceStore.claimActiveJob(this.appState.driverAndFleet);
    });
    await this.attempt(() => this.openFirstPage());
    await this.attempt(() => this.startServices());
    clearTimeout(splashLimit);
    await this.splashScreen.hide();
  }

  /** Without it a driver would find no job after a restart in the middle of one: so it is asked for until it comes. */
  private async loadStoredState(): Promise<void> {
    const pace = retryWithDelays(true, 1000, 2500, 5000);
    const loading = defer(async () => this.deviceStore.loadFromStore()).pipe(
      retry({
        delay: (error, failures) => {
          if (failures === 1) {
            this.errors.handleError(error);
            this.isStorageFailing.set(true);
            void this.splashScreen.hide();
          }
          return pace(error, failures);
        },
      }),
    );
    await firstValue(loading);
    this.isStorageFailing.set(false);
  }

  private async startServices(): Promise<void> {
    // They may have to tell the driver something at once.
    const [startup] = await Promise.all([untilLoaded(this.startup), this.texts.loadAll()]);
    const ready = startup.onReady();
    // All are at work by now, and some go on to ask the driver something.
    this.onStarted();
    await ready;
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
