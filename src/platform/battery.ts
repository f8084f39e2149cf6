import { inject, Injectable } from '@angular/core';
import { PluginListenerHandle, registerPlugin } from '@capacitor/core';
import { BehaviorSubject, Observable } from 'rxjs';

import { Platform } from './platform';
import { pluginEvents, stateThenChanges } from './plugin-events';

export interface BatteryStatus {
  /** Also true for a full battery that takes no more. */
  readonly isPlugged: boolean;
}

interface BatteryStatusPlugin {
  getStatus(): Promise<BatteryStatus>;
  addListener(event: 'change', report: (status: BatteryStatus) => void): Promise<PluginListenerHandle>;
}

const plugin = registerPlugin<BatteryStatusPlugin>('BatteryStatusPlugin');

/** Whether the phone sits powered in its cradle. A browser always does. */
@Injectable({ providedIn: 'root' })
export class Battery {
  /** How it is now, and then every change. */
  readonly status: Observable<BatteryStatus> = inject(Platform).isDevice
    ? stateThenChanges(
        () => plugin.getStatus(),
        pluginEvents<BatteryStatus>((report) => plugin.addListener('change', report)),
      )
    : new BehaviorSubject({ isPlugged: true });
}
