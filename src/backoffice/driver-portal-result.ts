import { Injectable } from '@angular/core';

import { ErrorHandling } from './error-handling';

/** Why the driver portal refused. Each member's name is the last part of its text's key. */
export enum DriverPortalResult {
  SUCCESS = 0,
  BAD_CREDENTIALS = 1,
  ACCESS_DENIED = 2,
  DATABASE_CONNECTION = 3,
  BAD_REQUEST = 4,
  INVALID_SITE_ID = 5,
  INVALID_USER = 6,
  BAD_TOKEN = 7,
  INVALID_PERIOD = 8,
  INVALID_FIELD_TYPE = 9,
  NO_EARNINGS_TARGET = 11,
  INVALID_VERB_VERSION = 12,
  INVALID_DOCUMENT_ID = 13,
  INVALID_PAGE_COUNT = 14,
  DOCUMENT_NOT_FOUND = 15,
  INVALID_DOCUMENT_NAME = 16,
  INVALID_DOCUMENT_VALUE = 17,
  INVALID_DOCUMENT_START_DATE_TIME = 18,
  INVALID_DOCUMENT_EXPIRY_DATE_TIME = 19,
  INVALID_DOCUMENT_PATH = 20,
  INVALID_VEHICLE = 21,
}

@Injectable({ providedIn: 'root' })
export class DriverPortalErrorHandling extends ErrorHandling {
  protected readonly prefix = 'error.driverPortal.';
  protected readonly codes = DriverPortalResult;
}
