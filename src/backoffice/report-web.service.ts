import { Injectable } from '@angular/core';
import { Observable } from 'rxjs';

import { ErrorHandling } from './error-handling';
import { createClient, HttpApiService } from './http-api.service';

export enum ReportWebVerb {
  RUN = 'run',
}

export enum ReportErrorCode {
  SUCCESS = 0,
  INTERNAL_ERROR = 1,
  UNRECOGNISED_VERB = 2,
  DATABASE_CONNECTION = 3,
  BAD_REQUEST = 4,
  INVALID_VERSION = 5,
  INVALID_USER = 6,
  NO_PRIVILEGE = 7,
  REPORT_NOT_FOUND = 8,
  LIST_REPORTS_FAILED = 20,
}

@Injectable({ providedIn: 'root' })
export class ReportWebErrorHandling extends ErrorHandling {
  protected readonly prefix = 'error.reportweb.';
  protected readonly codes = ReportErrorCode;
}

/** Runs the fleet's reports by name; the reply's `results` are tables. */
@Injectable({
  providedIn: 'root',
  useFactory: () => createClient(ReportWebService, 'reportWeb', ReportWebErrorHandling),
})
export class ReportWebService extends HttpApiService {
  post<Reply>(verb: ReportWebVerb, body: object): Observable<Reply> {
    return this.sendPostRequest(verb, body);
  }
}
