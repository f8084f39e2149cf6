import { inject, Injectable, InjectionToken } from '@angular/core';
import { InterpolationParameters } from '@ngx-translate/core';
import { Observable, switchMap } from 'rxjs';

import { ErrorHandling } from './error-handling';

/** Why driver management refused. Each member's name is the last part of its text's key. */
export enum DriverManagementResult {
  SUCCESS = 0,
  INVALID_VERB = 1,
  DATABASE_CONN = 2,
  BAD_REQUEST = 3,
  NO_SITE_ID = 4,
  UNKNOWN_SOURCE = 5,
  UNKNOWN_DRIVER = 6,
  BLACKLISTED = 7,
  LOCKED = 8,
  NOT_VERIFIED = 9,
  REGISTER_FAIL = 10,
  VERIFICATION_WILL_NOT_SEND = 11,
  USER_TAKEN = 12,
  NO_PHONE = 13,
  INVALID_PHONE = 14,
  NO_DEVICE_ID = 15,
  NO_DEVICE_TYPE = 16,
  NO_PUSH_ID = 17,
  NO_PASSWORD = 18,
  NO_APP_VERSION = 19,
  VERIFY_FAILED = 20,
  NO_VERIFY_CODE = 21,
  INVALID_VERIFY_CODE = 22,

  NO_FLEETS = 30,
  NO_DRIVER_ID = 31,
  FLEET_DISABLED = 32,

  LOGIN_FAILED = 40,
  DRIVER_ID_INVALID = 41,
  NO_LOGIN_ID = 42,
  INVALID_LOGIN_ID = 43,
  INVALID_PASSWORD = 44,
  INVALID_FLEET = 45,
  FLEET_NOT_LINKED = 46,
  DEVICE_BLACKLISTED = 47,
  SHARED_DEVICE_NOT_ALLOWED_ON_FLEET = 48,

  DRIVER_JOIN_FAIL = 50,
  NO_INVITE_CODE = 51,
  INVALID_INVITE_CODE = 52,
  EMAIL_VERIFICATION_REQUIRED = 53,
  NO_FLEET_SITE_URL = 54,
  FLEET_DRIVER_CREATE_ERROR = 55,

  SET_PASSWORD_FAIL = 60,
  NEW_PASSWORD_MISSING = 61,
  NEW_PASSWORD_INVALID = 62,
  PASSWORD_ALREADY_SET = 63,
  TEMPLATE_DRIVER_NOT_DEFINED = 66,
  TEMPLATE_DRIVER_DOES_NOT_EXIST = 67,
  AUTOGEN_DRIVER_USERNAME_FAIL = 68,

  FORGOTTEN_PASSWORD_FAIL = 70,
  FORGOTTEN_PASSWORD_PHASE_MISSING = 71,
  FORGOTTEN_PASSWORD_PHASE_INVALID = 72,
  VERIFY_CODE_STILL_VALID = 73,
  FORGOTTEN_PASSWORD_TOO_SOON = 74,

  /** Accounts that move from an app of one fleet to the common one. */
  WL_MIGRATE_PW_INVALID = 81,
  WL_MIGRATE_ERROR = 82,
  REGISTER_WL_MIGRATE = 83,

  PHONE_ALREADY_TAKEN = 93,
  EMAIL_ALREADY_TAKEN = 94,

  FLEET_ID_MISSING = 110,

  LOCKDOWN_CODE_MISSING = 140,
  LOCKDOWN_CODE_INVALID = 141,
  LOCKDOWN_FLEET_SYSTEM_ID_INVALID = 142,

  GENERIC_DELETE_FAIL = 150,
  DELETE_ACCOUNT_WRONG_PASSWORD = 151,
}

/** What the app calls itself in its texts: the fleet's name in a build for one fleet. */
export const FLEET_NAME = new InjectionToken<string>('FLEET_NAME');

@Injectable({ providedIn: 'root' })
export class DriverManagementErrorHandling extends ErrorHandling {
  protected readonly prefix = 'error.driverManagement.';
  protected readonly codes = DriverManagementResult;
  private readonly fleetName = inject(FLEET_NAME);

  /** Texts that name the driver's phone `number` say "your phone number" unless they are given it. */
  override messageOf(code: number | string, params?: InterpolationParameters): Observable<string> {
    return this.translate
      .get('error.yourPhoneNumber')
      .pipe(switchMap((number) => super.messageOf(code, { fleetName: this.fleetName, number, ...params })));
  }
}
