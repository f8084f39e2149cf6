import { inject, Injectable } from '@angular/core';
import {
  BehaviorSubject,
  catchError,
  concat,
  ignoreElements,
  map,
  Observable,
  of,
  retry,
  switchMap,
  take,
  tap,
  throwError,
  timer,
} from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { HandledError } from '../backoffice/errors';
import { UserCapability } from '../backoffice/model/driver-portal';
import { retryWithDelays } from '../ui/streams';
import {
  PortalFields,
  readJobs,
  readSelfAllocatedJob,
  readShownParts,
  SelfAllocatedJob,
  ShownParts,
} from './model/planned-job';

/** The jobs that may be claimed, or the time from which the driver may claim any. */
export type SelfAllocatedJobsResponse =
  | { readonly displayWaitTime: string; readonly jobs?: undefined; readonly shown?: undefined }
  | {
      readonly displayWaitTime?: undefined;
      readonly jobs: readonly SelfAllocatedJob[];
      readonly shown: ShownParts;
    };

interface LastResponse {
  readonly response: SelfAllocatedJobsResponse;
  /** Whose and for which vehicle. */
  readonly owner: string;
  /** By the steady clock. */
  readonly timeStamp: number;
}

/** The fleet did not let the driver have the job; the message is its reason, which may be empty. */
export class AllocationError extends Error {
  override readonly name = 'AllocationError';
}

export class CannotViewSelfAllocatedJobsError extends Error {
  override readonly name = 'CannotViewSelfAllocatedJobsError';
}

/** The jobs that the fleet lets drivers claim for a vehicle. */
@Injectable({ providedIn: 'root' })
export class SelfAllocationService {
  private readonly portal = inject(DriverPortalService);
  private readonly appState = inject(AppStateService);
  private readonly clock = inject(SteadyClock);
  /** Of all jobs, never of those of one postcode: the home page counts them. */
  private readonly lastResponse = new BehaviorSubject<LastResponse | null>(null);

  readonly canViewSelfAllocatedJobs: Observable<boolean> = inject(DriverPortalCapabilitiesService).offers(
    UserCapability.SELF_ALLOCATED_JOBS,
  );

  getSelfAllocatedJobs(vehicleID: number, pickupPostcode?: string): Observable<SelfAllocatedJobsResponse> {
    return this.ifOffered(() => {
      const owner = this.ownerOf(vehicleID);
      const body = { pda: true, vehicleID, pickupPostcode: pickupPostcode || null };
      return this.portal.post<PortalFields>(DriverPortalVerb.SELF_ALLOCATED_JOBS, body).pipe(
        map(readResponse),
        tap((response) => {
          if (!pickupPostcode) {
            this.lastResponse.next({ response, owner, timeStamp: this.clock.now() });
          }
        }),
      );
    });
  }

  /** How many jobs can be claimed, asked for again whenever the last answer is older than the period (in ms). */
  getSelfAllocatedJobCount(vehicleID: number, period: number): Observable<number> {
    // Each answer comes back through `lastResponse`, also the one that the page of these jobs has asked for.
    const fetch = this.getSelfAllocatedJobs(vehicleID).pipe(
      ignoreElements(),
      retry({
        delay: (error) =>
          error instanceof CannotViewSelfAllocatedJobsError ? throwError(() => error) : timer(period),
      }),
    );
    return this.lastResponse.pipe(
      switchMap((last) => {
        if (last?.owner !== this.ownerOf(vehicleID)) {
          return fetch;
        }
        const rest = Math.max(0, last.timeStamp + period - this.clock.now());
        return concat(of(countOf(last.response)), timer(rest).pipe(switchMap(() => fetch)));
      }),
    );
  }

  /** Without an answer, the list tells whether the driver has the job. */
  allocateJob(jobID: unknown, vehicleID: number): Observable<void> {
    return this.ifOffered(() =>
      this.portal
        .post<{ allocError?: unknown; responseText?: unknown }>(DriverPortalVerb.ALLOCATE_JOB, {
          jobID,
          vehicleID,
          pda: true,
        })
        .pipe(
          map(({ allocError, responseText }) => {
            if (allocError) {
              throw new AllocationError(typeof responseText === 'string' ? responseText : '');
            }
          }),
          catchError((failure: unknown) => {
            if (failure instanceof AllocationError || failure instanceof HandledError) {
              throw failure;
            }
            return this.getSelfAllocatedJobs(vehicleID).pipe(
              retry({ delay: retryWithDelays() }),
              map(({ jobs = [] }) => {
                if (!jobs.some((job) => job.jobID === jobID && job.isPreAllocated)) {
                  throw failure;
                }
              }),
            );
          }),
        ),
    );
  }

  private ifOffered<T>(request: () => Observable<T>): Observable<T> {
    return this.canViewSelfAllocatedJobs.pipe(
      take(1),
      switchMap((isOffered) =>
        isOffered ? request() : throwError(() => new CannotViewSelfAllocatedJobsError()),
      ),
    );
  }

  private ownerOf(vehicleID: number): string {
    return [...(this.appState.driverAndFleet ?? []), vehicleID].join('/');
  }
}

function readResponse(reply: PortalFields): SelfAllocatedJobsResponse {
  const { displayWaitTime } = reply;
  return typeof displayWaitTime === 'string' && displayWaitTime
    ? { displayWaitTime }
    : { jobs: readJobs(reply['jobs'], readSelfAllocatedJob), shown: readShownParts(reply) };
}

function countOf({ jobs = [] }: SelfAllocatedJobsResponse): number {
  return jobs.filter(({ isPreAllocated }) => !isPreAllocated).length;
}
