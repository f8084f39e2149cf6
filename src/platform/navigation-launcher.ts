import { inject, Injectable } from '@angular/core';
import { AppLauncher } from '@capacitor/app-launcher';

import { Platform } from './platform';

/** How one kind of device starts an app. */
interface Way {
  /** Answers whether the app is there; the project of the phone app has to list it. Absent where nobody can tell. */
  readonly probe?: string;
  /** The address that drives to a place, which is written as "latitude,longitude". */
  readonly drive: (to: string) => string;
}

interface KnownApp {
  readonly name: string;
  readonly android?: Way;
  readonly ios?: Way;
  readonly browser?: Way;
}

const apps: Readonly<Record<string, KnownApp | undefined>> = {
  apple_maps: {
    name: 'Apple Maps',
    ios: { probe: 'maps://', drive: (to) => `maps://?daddr=${to}&dirflg=d` },
  },
  google_maps: {
    name: 'Google Maps',
    android: {
      probe: 'com.google.android.apps.maps',
      drive: (to) => `google.navigation:q=${to}&mode=d`,
    },
    ios: { probe: 'comgooglemaps://', drive: (to) => `comgooglemaps://?daddr=${to}&directionsmode=driving` },
    browser: {
      drive: (to) => `https://www.google.com/maps/dir/?api=1&travelmode=driving&destination=${to}`,
    },
  },
  waze: {
    name: 'Waze',
    android: { probe: 'com.waze', drive: (to) => `waze://?ll=${to}&navigate=yes` },
    ios: { probe: 'waze://', drive: (to) => `waze://?ll=${to}&navigate=yes` },
    browser: { drive: (to) => `https://waze.com/ul?ll=${to}&navigate=yes` },
  },
};

/** Starts the phone's navigation apps. A browser opens their web pages instead. */
@Injectable({ providedIn: 'root' })
export class NavigationLauncher {
  private readonly platform = inject(Platform);

  /** The names by which the launcher knows those that are installed, always in the same order. */
  async installedApps(): Promise<string[]> {
    const known = Object.keys(apps);
    const isThere = await Promise.all(known.map((app) => this.isInstalled(app)));
    return known.filter((_app, index) => isThere[index]);
  }

  /** What the app calls itself, in every language. */
  displayName(app: string): string {
    return apps[app]?.name ?? app;
  }

  /** Has the app lead a driver to the place. Fails when it does not open. */
  async drive(app: string, latitude: number, longitude: number): Promise<void> {
    const address = this.wayWith(app)?.drive(`${latitude.toFixed(6)},${longitude.toFixed(6)}`);
    if (!address || !(await this.open(address))) {
      throw new Error(`${this.displayName(app)} did not open`);
    }
  }

  private async isInstalled(app: string): Promise<boolean> {
    const way = this.wayWith(app);
    return way?.probe ? (await AppLauncher.canOpenUrl({ url: way.probe })).value : !!way;
  }

  private async open(url: string): Promise<boolean> {
    if (this.platform.isDevice) {
      return (await AppLauncher.openUrl({ url })).completed;
    }
    const tab = window.open(url);
    if (tab) {
      tab.opener = null;
    }
    return !!tab;
  }

  private wayWith(app: string): Way | undefined {
    const { android, ios, browser } = apps[app] ?? {};
    return this.platform.isAndroid ? android : this.platform.isIos ? ios : browser;
  }
}
