import { Injectable } from '@angular/core';
import { catchError, EMPTY, ignoreElements, merge, Observable, repeat, timer } from 'rxjs';

import { DriverPortalErrorHandling } from './driver-portal-result';
import { createClient, HttpApiService } from './http-api.service';

export enum DriverPortalVerb {
  CREDENTIALS = 'credentials',
  UPCOMING_JOBS = 'advancejobs',
  EARNINGS = 'earnings',
  RATINGS = 'ratings',
  JOB_STATS = 'jobstats',
  JOB_HISTORY = 'jobhistory',
  SET_DRIVER_PROPERTIES = 'setdriverproperties',
  GET_DRIVER_PROPERTIES = 'getdriverproperties',
  GET_DRIVER_VEHICLES = 'getdrivervehicles',
  SET_EARNINGS_TARGET = 'setearningstarget',
  GET_EARNINGS_TARGET = 'getearningstarget',
  SELF_ALLOCATED_JOBS = 'selfAllocatedJobs',
  ALLOCATE_JOB = 'driverAllocatedJob',
  FINANCIAL = 'financial',
  LIST_DOCUMENTS = 'listdocuments',
  UPDATE_DOCUMENT = 'updatedocument',
  UPLOAD_DOCUMENT = 'uploaddocument',
  DOWNLOAD_DOCUMENT = 'downloaddocument',
  SET_DRIVER_DEVICE_DETAILS = 'setdriverdevicedetails',
}

/** The fleet's own back office: what the driver may see there, earns, offers and owes. */
@Injectable({
  providedIn: 'root',
  useFactory: () => createClient(DriverPortalService, 'driverPortal', DriverPortalErrorHandling),
})
export class DriverPortalService extends HttpApiService {
  /**
   * Asks once, or with a `period` (in ms) again and again for as long as the answers are followed: one request at a
   * time, the next at once when one took longer than the period. A failed poll gives no value and ends nothing.
   */
  post<Reply>(verb: DriverPortalVerb, body: object, period?: number): Observable<Reply> {
    const request = this.sendPostRequest<Reply>(verb, body);
    if (period === undefined) {
      return request;
    }
    const poll = request.pipe(catchError(() => EMPTY));
    return merge(poll, timer(period).pipe(ignoreElements())).pipe(repeat());
  }
}
