import { Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';

import { Bare, unwrap } from './bare-answer';

/** What the overlay is opened with: its words, and how it looks. */
export interface FareMeterWidgetConfig {
  readonly countryCode: string;
  readonly distanceLabel: string;
  readonly waitingTimeLabel: string;
  readonly waitingModeLabel: string;
  readonly frozenModeLabel: string;
  readonly distanceUnitKm: string;
  readonly distanceUnitMiles: string;
  readonly useDarkModeStyle: boolean;
  /** Shows the distance and the waiting time under the price. */
  readonly canUseMeteredBreakdown: boolean;
}

export interface FareMeterWidgetUpdate {
  readonly fareMeterName: string;
  readonly distanceKm: number;
  /** In the fleet's currency. */
  readonly farePrice: number;
  readonly waitingTimeSecs: number;
  readonly isInWaitingMode: boolean;
  readonly isInFrozenMode: boolean;
}

interface FareMeterWidgetPlugin {
  open(config: FareMeterWidgetConfig): Promise<void>;
  update(values: FareMeterWidgetUpdate): Promise<void>;
  close(): Promise<void>;
  isOpen(): Promise<Bare<boolean>>;
  checkPermission(): Promise<{ readonly hasPermission: boolean }>;
  requestPermission(): Promise<void>;
  androidOSVersion(): Promise<Bare<number>>;
}

const plugin = registerPlugin<FareMeterWidgetPlugin>('FareMeterWidgetPlugin');

/** Shows the fare over other apps. Only Android has it. */
@Injectable({ providedIn: 'root' })
export class FareMeterWidget {
  /** Before this API level Android lets no app draw over others. */
  static readonly firstVersion = 23;

  async open(config: FareMeterWidgetConfig): Promise<void> {
    if (!unwrap(await plugin.isOpen())) {
      await plugin.open(config);
    }
  }

  async update(values: FareMeterWidgetUpdate): Promise<void> {
    await plugin.update(values);
  }

  async close(): Promise<void> {
    if (unwrap(await plugin.isOpen())) {
      await plugin.close();
    }
  }

  /** Whether the driver lets the app draw over others; a phone that cannot tell says no. */
  async hasPermission(): Promise<boolean> {
    return plugin.checkPermission().then(
      ({ hasPermission }) => hasPermission,
      () => false,
    );
  }

  /** Opens the phone's setting for it. */
  async requestPermission(): Promise<void> {
    await plugin.requestPermission();
  }

  /** Android's API level; 0 in a build that has no overlay. */
  async androidOSVersion(): Promise<number> {
    return plugin.androidOSVersion().then(unwrap, () => 0);
  }
}
