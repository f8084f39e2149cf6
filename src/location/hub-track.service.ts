/*
 * Posts the vehicle's position to a tracking server, together with what identifies fleet, vehicle
 * and driver, and the job at hand. Availability and sending share one check of the session, which
 * names the first missing piece. Session and job are read anew for each report, so a change counts
 * from the next call.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';

import { HubTrackApiConfig } from '../app/backoffice/api-configs';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { HttpApiService } from '../backoffice/http-api.service';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { LocationFix } from './model/location-fix';

/** Something is missing without which the tracking server doesn't know whose position it gets. */
export class HubTrackError extends Error {
  override readonly name = 'HubTrackError';
}

/** Tells the fleet's tracking server where the vehicle is. Many fleets have none. */
@Injectable({ providedIn: 'root' })
export class HubTrackService extends HttpApiService {
  private readonly logger = inject(LoggingService).getLogger('HubTrackService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);

  constructor() {
    super(inject(HttpClient), inject(HubTrackApiConfig));
  }

  /** The fleet has such a server, which knows the vehicle and the driver. */
  get isAvailable(): boolean {
    // The login token is checked here and not in `send`, so callers look here first, as
    // GpsReportService does.
    return !this.problem && !!this.appState.session.value?.jwt;
  }

  async send(fix: LocationFix & { readonly driverStatus: number }): Promise<void> {
    try {
      if (this.problem) {
        // Thrown inside the `try`, so that a missing piece is logged like a failed request and
        // still reaches the caller.
        throw new HubTrackError(this.problem);
      }
      await firstValue(this.sendPostRequest('zorvtrack', this.toReport(fix)));
    } catch (error) {
      this.logger.warn('send', error);
      throw error;
    }
  }

  /**
   * Null means that nothing is missing. Having no session at all also ends in 'No Config'.
   */
  private get problem(): string | null {
    const session = this.appState.session.value;
    const config = session?.driverConfig;
    if (!config) {
      return 'No Config';
    }
    if (!config.remoteSiteID) {
      return 'No Remote Site ID';
    }
    if (!config.trackingServerUrl) {
      return 'No Tracking URL';
    }
    if (!session.trackingID) {
      return 'No vehicle track ID';
    }
    return session.driverName ? null : 'No Driver Name';
  }

  /**
   * A velocity of 10 goes out as 36, and a missing one as 0. The time is that of sending, in whole
   * seconds, not that of the fix. Without an active job its three fields are null.
   */
  private toReport(fix: LocationFix & { readonly driverStatus: number }): object {
    const session = this.appState.session.value;
    const job = this.deviceStore.activeJob.value;
    return {
      latitude: fix.latitude,
      longitude: fix.longitude,
      velocity: (fix.velocity ?? 0) * 3.6,
      direction: fix.direction,
      driverStatus: fix.driverStatus,
      currentTime: Math.round(Date.now() / 1000),
      remoteSiteID: session?.driverConfig?.remoteSiteID,
      taxiID: session?.taxiNo,
      trackingID: session?.trackingID,
      badgeID: session?.driverName,
      jobID: job ? job.id : null,
      destinationLatitude: job ? job.currentStop?.latitude : null,
      destinationLongitude: job ? job.currentStop?.longitude : null,
    };
  }
}
