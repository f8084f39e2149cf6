/*
 * Sends the phone's push id and device details to the driver portal for the session in the app
 * state. The public method wraps a private one that does the work in order: session, platform
 * details, driver, then the post. Each step is awaited, so a failure anywhere ends up in the one
 * catch.
 */
import { inject, Injectable } from '@angular/core';

import { DeviceDetailsError, DeviceDetailsService } from '../app/device/device-details.service';
import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { LoggingService } from '../logging/logging.service';
import { OnboardingService } from '../onboarding/onboarding.service';
import { firstValue } from '../ui/streams';

/** Tells the fleet's driver portal where its pushes reach this phone: at each login and each sign-on. */
@Injectable({ providedIn: 'root' })
export class DriverDeviceDetailsService {
  private readonly logger = inject(LoggingService).getLogger('DriverDeviceDetailsService');
  private readonly appState = inject(AppStateService);
  private readonly device = inject(DeviceDetailsService);
  private readonly onboarding = inject(OnboardingService);
  private readonly portal = inject(DriverPortalService);

  /** Never fails: the driver can work without pushes. */
  async setDriverDeviceDetails(isSignOn?: true): Promise<void> {
    try {
      await this.send(isSignOn);
    } catch (error) {
      // An InvalidVerb failure is passed over silently; any other is logged. The optional chaining
      // copes with a thrown null or undefined.
      if ((error as { code?: unknown } | undefined)?.code !== DeviceDetailsError.InvalidVerb) {
        this.logger.error('setDriverDeviceDetails', error);
      }
    }
  }

  private async send(isSignOn?: true): Promise<void> {
    const session = this.appState.session.value;
    // Without a session or its fleet nothing is requested at all.
    if (!session?.fleet) {
      return;
    }
    const { platform, versionNum, bundleId } = await this.device.getPlatformDetails();
    // Asked for without a push id too: the answer also fills the app state.
    const driver = await firstValue(this.onboarding.getDriver(session));
    // Read only after the awaits above, so a push id that arrived during them still counts.
    const { pushId } = this.device;
    if (pushId) {
      const details = {
        pushId,
        deviceType: platform === 'ios' ? 'ios' : 'android',
        uniqueDeviceId: await this.device.deviceID,
        appVersion: versionNum,
        driverId: driver?.driverId,
        appName: bundleId,
        isSignOn,
      };
      await firstValue(this.portal.post(DriverPortalVerb.SET_DRIVER_DEVICE_DETAILS, details));
    }
  }
}
