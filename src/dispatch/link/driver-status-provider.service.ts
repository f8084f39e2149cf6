import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { isOwn } from '../../app/state/per-driver-and-fleet';
import { LocationEventFilter, LocationProvider } from '../../location/location-provider';
import { LocationFix } from '../../location/model/location-fix';
import { LoggingService } from '../../logging/logging.service';
import { DriverStatusCodec } from '../messages/driver-status-codec';
import { microdegrees } from '../messages/microdegrees';
import { MessageFilter, OutgoingMessage } from '../socket/websocket.service';

/** How long a message may wait for the first position, in milliseconds. */
const patience = 5000;

/** What the dispatch server is told with every message: where the driver is, and what the driver does. */
@Injectable({ providedIn: 'root' })
export class DriverStatusProviderService extends MessageFilter {
  private readonly logger = inject(LoggingService).getLogger('DriverStatusProviderService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly location = inject(LocationProvider);

  private question?: Promise<LocationFix | null>;
  private isLost = false;

  readonly driverStatus = this.appState.driverStatus;

  /**
   * The current position, or null when there is none within 5 s. Whoever asks meanwhile shares that wait, and after
   * one in vain nobody waits again until there is a position: a driver in a garage must not wait at each tap.
   */
  get geoposition(): Promise<LocationFix | null> {
    return (this.question ??= this.askForPosition().finally(() => (this.question = undefined)));
  }

  get taxiNo() {
    return this.appState.session.value?.taxiNo;
  }

  get currentQueueId() {
    return this.appState.currentQueue.value?.id;
  }

  /** None of another driver's, on a shared phone. */
  get previousJobId() {
    const job = this.deviceStore.previousJob.value;
    return job && isOwn(job, this.appState.driverAndFleet) ? job.id : undefined;
  }

  get currentJobStatus() {
    return this.deviceStore.activeJob.value?.progress;
  }

  override async bindToMessage<T extends OutgoingMessage>(message: T): Promise<T> {
    const stamped = message.copy();
    const fix = await this.geoposition;
    if (fix) {
      stamped.gpsAcc = fix.accuracy ?? 0;
      stamped.gpsDir = fix.direction ?? 0;
      stamped.gpsLat = microdegrees(fix.latitude);
      stamped.gpsLong = microdegrees(fix.longitude);
      stamped.gpsVel = (fix.velocity ?? 0) * 3.6;
    }
    // Only now: the driver may have done something while the position was on its way.
    stamped.driverStatus = DriverStatusCodec.encode(this.driverStatus.value);
    return stamped;
  }

  private async askForPosition(): Promise<LocationFix | null> {
    try {
      const timeout = this.isLost ? 0 : patience;
      const fix = await this.location.getCurrentPosition(LocationEventFilter.VALID_ONLY, { timeout });
      this.isLost = false;
      return fix;
    } catch (error) {
      this.logger[this.isLost ? 'debug' : 'warn']('geoposition', error);
      this.isLost = true;
      return null;
    }
  }
}
