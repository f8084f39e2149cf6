import { inject, Injectable } from '@angular/core';
import { catchError, concat, map, Observable, of, switchMap, timer } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { Environment } from '../app/state/environment';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { DriverPortalPeriod, ReportPeriod, UserCapability } from '../backoffice/model/driver-portal';
import { LoggingService } from '../logging/logging.service';
import {
  AdvanceJob,
  PortalFields,
  readAdvanceJob,
  readJobs,
  readShownParts,
  ShownParts,
} from './model/planned-job';

export interface AdvanceJobsResponse {
  readonly jobs: readonly AdvanceJob[];
  readonly shown: ShownParts;
}

const period: DriverPortalPeriod = { type: ReportPeriod.DAY, begin: 7, duration: 0 };

/** The jobs in the driver's diary. */
@Injectable({ providedIn: 'root' })
export class UpcomingJobsService {
  private readonly logger = inject(LoggingService).getLogger('UpcomingJobsService');
  private readonly portal = inject(DriverPortalService);

  readonly canViewUpcomingJobs: Observable<boolean> = inject(DriverPortalCapabilitiesService).offers(
    UserCapability.UPCOMING_JOBS,
  );

  /** Asked for again and again while it is followed; null when the fleet shows the driver none. */
  readonly upcomingJobs: Observable<AdvanceJobsResponse | null> = this.canViewUpcomingJobs.pipe(
    switchMap((isOffered) => (isOffered ? this.poll() : of(null))),
    catchError((error: unknown, again) => {
      this.logger.warn('upcomingJobs', error);
      return concat(of(null), timer(Environment.pollingInterval).pipe(switchMap(() => again)));
    }),
  );

  private poll(): Observable<AdvanceJobsResponse> {
    return this.portal
      .post<PortalFields | null>(
        DriverPortalVerb.UPCOMING_JOBS,
        { pda: true, period },
        Environment.pollingInterval,
      )
      .pipe(
        map((reply) => ({
          jobs: readJobs(reply?.['jobs'], readAdvanceJob),
          shown: readShownParts(reply ?? {}),
        })),
      );
  }
}
