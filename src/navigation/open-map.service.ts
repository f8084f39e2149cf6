import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { NavigationApp } from '../jobcard/model/navigation-app';
import { LoggingService } from '../logging/logging.service';
import { NavigationLauncher } from '../platform/navigation-launcher';

class NoAppsInstalled extends Error {
  override readonly name = 'NoAppsInstalled';
}

interface Place {
  readonly latitude: number;
  readonly longitude: number;
}

/** Hands a place to a navigation app, and keeps the driver's choice of one. */
@Injectable({ providedIn: 'root' })
export class OpenMapService {
  private readonly logger = inject(LoggingService).getLogger('OpenMapService');
  private readonly launcher = inject(NavigationLauncher);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly alerts = inject(AlertPresenterService);

  /**
   * Ends when the app has opened, the driver wants none, or has been told that it could not open. The driver may have to
   * choose an app, and the way may lead elsewhere by then.
   */
  async navigate(whereTo: () => Place | undefined): Promise<void> {
    try {
      const app = await this.appToOpen();
      const place = whereTo();
      if (app && place) {
        await this.launcher.drive(app, place.latitude, place.longitude);
      }
    } catch (error) {
      this.logger.warn('navigate', error);
      const message = error instanceof NoAppsInstalled ? 'openMap.noApps' : 'openMap.notOpened';
      void this.alerts.toast({ message, color: 'danger' });
    }
  }

  /** Null while the driver has not chosen, and when the chosen app is gone. */
  async getMapChoice(): Promise<NavigationApp | null> {
    const choice = this.deviceStore.devicePreferences.value?.navigationApp ?? null;
    const isValid =
      choice === null ||
      choice === NavigationApp.ALWAYS_ASK ||
      (await this.getAvailableApps()).includes(choice);
    return isValid ? choice : null;
  }

  async getAvailableApps(): Promise<NavigationApp[]> {
    const installed = await this.launcher.installedApps();
    return Object.values(NavigationApp).filter((app) => installed.includes(app));
  }

  getNavigationAppName(app: NavigationApp): string {
    return this.launcher.displayName(app);
  }

  setMapChoice(navigationApp: NavigationApp): void {
    this.deviceStore.setDevicePreferences({ navigationApp });
  }

  /** Asks only where there is a choice; gives undefined when the driver makes none. */
  async selectNavigationApp(): Promise<NavigationApp | undefined> {
    const apps = await this.getAvailableApps();
    if (apps.length === 0) {
      throw new NoAppsInstalled();
    }
    return apps.length === 1
      ? apps[0]
      : this.alerts.choose({
          header: 'openMap.choiceExtras.header',
          choices: apps.map((app) => ({ text: { text: this.getNavigationAppName(app) }, value: app })),
        });
  }

  /** Gives whether the driver has answered: a job offer takes the question away. */
  async askRememberChoice(app: NavigationApp): Promise<boolean> {
    const { role } = await this.alerts.ask({
      header: 'openMap.choicePrompt.header',
      message: 'openMap.choicePrompt.message',
      buttons: [
        { text: 'common.no', role: 'cancel', handler: () => this.setMapChoice(NavigationApp.ALWAYS_ASK) },
        { text: 'common.yes', role: 'confirm', handler: () => this.setMapChoice(app) },
      ],
      mustAnswer: true,
      closesOnJobOffer: true,
    });
    return role !== 'job-offer';
  }

  private async appToOpen(): Promise<NavigationApp | undefined> {
    const choice = await this.getMapChoice();
    if (choice && choice !== NavigationApp.ALWAYS_ASK) {
      return choice;
    }
    const app = await this.selectNavigationApp();
    const isAsked = app && !choice && (await this.getAvailableApps()).length > 1;
    return isAsked && !(await this.askRememberChoice(app)) ? undefined : app;
  }
}
