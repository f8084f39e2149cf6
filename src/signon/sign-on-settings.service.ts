/*
 * Starts the settings of a new shift side by side and returns without waiting for them. Home time,
 * driver properties and despatch group run through `attempt`, where a rejection becomes a warning
 * under the step's name, so one that fails doesn't stop the others. The driver properties take the
 * longest way: they are fetched with retries for as long as the driver is signed on, and then
 * decide whether a usual home time and a bid radius are sent.
 */
import { inject, Injectable } from '@angular/core';
import { combineLatest, filter, firstValueFrom, retry, takeUntil, tap } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { ChatMessagesService } from '../chat/chat-messages.service';
import { LoggingService } from '../logging/logging.service';
import { DriverDeviceDetailsService } from '../login/driver-device-details.service';
import { firstValue, retryWithDelays } from '../ui/streams';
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
    // The chat gets 0 for a vehicle without a group, whereas `setDespatchGroup` below is handed
    // the undefined as it is.
    this.chat.despatchGroupId = despatchGroupID ?? 0;
    void this.attempt('resumeHomeTime', () => this.goingHome.onSignOn());
    void this.attempt('sendDriverProperties', () => this.sendDriverProperties());
    void this.attempt('setDespatchGroup', () => firstValue(this.vehicles.setDespatchGroup(despatchGroupID)));
    void this.driverDeviceDetails.setDriverDeviceDetails(true);
  }

  /** The portal may fail for a while, and take longer than the shift: the next one may be another driver's. */
  private async sendDriverProperties(): Promise<void> {
    const { goingHome, autoBid } = this.driverProperties;
    // The order of the operators matters. `tap` stands before `retry` to log each failed attempt,
    // and `takeUntil` after it, so that a sign-off also ends the wait between two attempts. A
    // failure of either source fetches both again.
    const properties = combineLatest([goingHome, autoBid]).pipe(
      tap({ error: (error: unknown) => this.logger.warn('sendDriverProperties', error) }),
      retry({ delay: retryWithDelays(true, 2_000, 10_000, 30_000, 60_000) }),
      takeUntil(this.isSignedOn.pipe(filter((isSignedOn) => !isSignedOn))),
    );
    // A sign-off before the first answer completes the stream empty, on which `firstValueFrom`
    // would reject. The empty default leaves `home` and `bids` undefined instead, and nothing is
    // sent.
    const [home, bids] = await firstValueFrom(properties, { defaultValue: [] });
    const { isActive, defaultTime = -1 } = home ?? {};
    // Zero is a valid time, so a missing one is marked by -1 and the test is for `>= 0`, not for a
    // truthy value.
    if (isActive && defaultTime >= 0) {
      await this.goingHome.sendUsualTime(timeToday(defaultTime));
    }
    if (bids?.isActive) {
      await this.autoBid.sendAutoBidRequest(bids.radius);
    }
  }

  private async attempt(what: string, step: () => Promise<unknown>): Promise<void> {
    await step().catch((error: unknown) => this.logger.warn(what, error));
  }
}
