import { inject, Injectable } from '@angular/core';
import { getPreciseDistance, isValidCoordinate } from 'geolib';

import { DeviceStoreService } from '../app/state/device-store.service';
import { JobProgression } from '../jobs/model/job-record';
import { LocationFix } from '../location/model/location-fix';
import { LoggingService } from '../logging/logging.service';

/** Counts the metres of the active job, with and without the passenger. */
@Injectable({ providedIn: 'root' })
export class JobDistanceService {
  private readonly logger = inject(LoggingService).getLogger('JobDistanceService');
  private readonly deviceStore = inject(DeviceStoreService);

  /**
   * Called every second: what changes nothing writes nothing. A phone wanders about while the car stands, so a move
   * counts only when it is longer than either position may be wrong; then all of it counts, from where the last one did.
   */
  addWaypoint(fix: LocationFix): void {
    const job = this.deviceStore.activeJob.value;
    if (!job || !isValidCoordinate(fix)) {
      return;
    }
    const { lastPosition } = job;
    const move = lastPosition ? getPreciseDistance(lastPosition, fix) : 0;
    const mayBeWrongBy = Math.max(lastPosition?.accuracy ?? 0, fix.accuracy ?? 0);
    const isNews = move > 0 ? move >= mayBeWrongBy : fix.accuracy !== lastPosition?.accuracy;
    if (lastPosition && !isNews) {
      this.logger.debug('addWaypoint', 'ignored b/c loc accuracy - Delta=', move, mayBeWrongBy);
      return;
    }
    const counter = job.jobProgression >= JobProgression.POB ? 'distance' : 'deadDistance';
    this.deviceStore.updateActiveJob(job, {
      lastPosition: fix,
      ...(move > 0 && { [counter]: job[counter] + move }),
    });
  }
}
