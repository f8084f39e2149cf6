import { inject, Injectable } from '@angular/core';

import { developerOptions, DevicePreferences } from '../app/state/device-preferences';
import { DeviceStoreService } from '../app/state/device-store.service';

/** How the job's positions are got. */
export enum GpsApproach {
  /** By taking what the phone's watch delivers. */
  WATCH,
  /** By asking for one after the other. */
  GET,
}

/** How often and in which way a job wants to know the position; developers can try other ones. */
@Injectable({ providedIn: 'root' })
export class GpsSettingsService {
  private readonly deviceStore = inject(DeviceStoreService);

  /** In milliseconds. */
  getGpsUpdateFreq(): number {
    const { foregroundGpsFreq: seconds } = this.options;
    return 1000 * (seconds >= 1 ? seconds : 1);
  }

  getCurrApproach(): GpsApproach {
    return this.options.useWatchForGpsApproach ? GpsApproach.WATCH : GpsApproach.GET;
  }

  private get options(): DevicePreferences {
    return developerOptions(this.deviceStore.devicePreferences.value);
  }
}
