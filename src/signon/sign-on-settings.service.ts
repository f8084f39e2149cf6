import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { DriverDeviceDetailsService } from '../login/driver-device-details.service';
import { ChatMessagesService } from '../messages/chat-messages.service';
import { firstValue } from '../ui/streams';
import { AutoBidService } from './auto-bid.service';
import { DriverPropertiesService } from './driver-properties.service';
import { DriverVehiclesService } from './driver-vehicles.service';
import { GoingHomeService } from './going-home.service';
import { DriverVehicle } from './model/driver-vehicle';
import { timeToday } from './model/home-time';

/** Tells the fleet at the start of each shift what is to hold for it. None of it holds up the shift, or ends it. */
@Injectable({ providedIn: 'root' })
export class SignOnSettingsService {
  private readonly logger = inject(LoggingService).getLogger('SignOnSettingsService');
  private readonly isSignedOn = inject(AppStateService).isSignedOn;
  private readonly driverProperties = inject(DriverPropertiesService);
  private readonly goingHome = inject(GoingHomeService);
  private readonly autoBid = inject(AutoBidService);
  private readonly vehicles = inject(DriverVehiclesService);
  private readonly driverDeviceDetails = inject(DriverDeviceDetailsService);
  private readonly chat = inject(ChatMessagesService);

  send({ despatchGroupID }: DriverVehicle): void {
    this.chat.despatchGroupId = despatchGroupID ?? 0;
    void this.attempt('sendDriverProperties', () => this.sendDriverProperties());
    void this.attempt('setDespatchGroup', () => firstValue(this.vehicles.setDespatchGroup(despatchGroupID)));
    void this.driverDeviceDetails.setDriverDeviceDetails(true);
  }

  private async sendDriverProperties(): Promise<void> {
    const goingHome = await firstValue(this.driverProperties.goingHome);
    const autoBid = await firstValue(this.driverProperties.autoBid);
    // The portal may take longer than the shift.
    if (!this.isSignedOn.value) {
      return;
    }
    const { isActive, defaultTime = -1 } = goingHome ?? {};
    if (isActive && defaultTime >= 0) {
      await this.goingHome.sendGoingHomeTime(timeToday(defaultTime));
    }
    if (autoBid?.isActive) {
      await this.autoBid.sendAutoBidRequest(autoBid.radius);
    }
  }

  private async attempt(what: string, step: () => Promise<unknown>): Promise<void> {
    await step().catch((error: unknown) => this.logger.warn(what, error));
  }
}
