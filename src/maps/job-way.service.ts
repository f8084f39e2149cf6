import { inject, Injectable } from '@angular/core';
import { catchError, distinctUntilChanged, EMPTY, filter, map, Observable, switchMap } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob, JobStop } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { MapRouteService } from './map-route.service';
import { RouteLeg } from './model/route-leg';

/** What maps draw of the active job, which is written every second but hardly ever changes its way. */
@Injectable({ providedIn: 'root' })
export class JobWayService {
  private readonly logger = inject(LoggingService).getLogger('JobWayService');
  private readonly routes = inject(MapRouteService);
  private readonly job = inject(DeviceStoreService).activeJob.pipe(filter((job) => job !== null));

  /** The stops, now and after each change. */
  readonly stops: Observable<readonly JobStop[]> = this.job.pipe(
    distinctUntilChanged(hasSameStops),
    map(({ stops }) => stops ?? []),
  );

  /** The road ahead. Where the server gives none, the next change of the way asks again. */
  readonly route: Observable<readonly RouteLeg[]> = this.job.pipe(
    distinctUntilChanged(
      (a, b) => a.currentDestinationIndex === b.currentDestinationIndex && hasSameStops(a, b),
    ),
    switchMap((job) =>
      this.routes.getRouteForJob(job).pipe(
        catchError((error: unknown) => {
          this.logger.warn('route', error);
          return EMPTY;
        }),
      ),
    ),
  );
}

function hasSameStops({ stops: a = [] }: ActiveJob, { stops: b = [] }: ActiveJob): boolean {
  return (
    a === b ||
    (a.length === b.length &&
      a.every(
        ({ address, latitude, longitude }, index) =>
          address === b[index].address && latitude === b[index].latitude && longitude === b[index].longitude,
      ))
  );
}
