import { inject, Injectable } from '@angular/core';

import { MASKED_ELEMENTS, SESSION_REPLAY } from '../../platform/session-replay';
import { DeviceDetailsService } from '../device/device-details.service';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { Environment } from '../state/environment';

/** The recording of how the driver uses the app. It never starts in a build without an app id for it. */
@Injectable({ providedIn: 'root' })
export class SessionReplayService {
  private readonly client = inject(SESSION_REPLAY);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly device = inject(DeviceDetailsService);
  private hasInit = false;

  get isRunning(): boolean {
    return this.hasInit;
  }

  /** Starts it once, to run until the app ends. */
  init(): void {
    const appId = Environment.sessionReplayAppId;
    if (appId && !this.hasInit) {
      this.client.start(appId, MASKED_ELEMENTS);
      this.hasInit = true;
    }
  }

  trackEvent(name: string, data: Readonly<Record<string, unknown>>): void {
    if (this.hasInit) {
      this.client.trackEvent(name, data);
    }
  }

  /** Tells who drives, for which fleet and in which vehicle. */
  async identify(): Promise<void> {
    const user = this.deviceStore.user.value;
    const session = this.appState.session.value;
    const userID = user?.id ? String(user.id) : '';
    const traits = {
      fleetID: session?.fleet?.fleetID ?? '',
      fleetName: session?.fleet?.fleetName ?? '',
      fleetSystemID: session?.fleet?.fleetSystemID ?? '',
      taxiNo: session?.taxiNo ?? '',
      appVersion: await this.device.appVersionNumber,
    };
    if (userID) {
      this.client.identify(userID, { name: user?.name, ...traits });
    }
    for (const [name, value] of Object.entries({ userID, ...traits })) {
      if (value) {
        this.trackEvent(name, { value });
      }
    }
  }
}
