import { Injectable } from '@angular/core';
import { Observable } from 'rxjs';

import { DriverManagementErrorHandling } from './driver-management-result';
import { createClient, HttpApiService } from './http-api.service';

export enum DriverManagementVerb {
  LOGIN = 'driverlogin',
  LIST_FLEETS = 'listfleets',
  REGISTER = 'driverregister',
  VERIFY = 'driververify',
  JOIN_SYSTEM = 'driverjoin',
  DETAILS = 'getdetails',
  UPDATE_DETAILS = 'setdetails',
  SET_PASSWORD = 'setpassword',
  FORGOTTEN_PASSWORD = 'forgottenpassword',
  SET_DESPATCH_GROUP = 'setdespatchgroup',
  LOCKDOWN = 'lockdown',
  DRIVER_DELETE = 'driverdelete',
}

/** What the app runs on, as login and registration tell it. */
export enum DeviceType {
  iOS = 'ios',
  ANDROID = 'android',
  BROWSER = 'desktop',
}

/** The back office that all fleets share: the driver's account, its passwords and its fleets. */
@Injectable({
  providedIn: 'root',
  useFactory: () => createClient(DriverManagementService, 'driverManagement', DriverManagementErrorHandling),
})
export class DriverManagementService extends HttpApiService {
  post<Reply>(verb: DriverManagementVerb, body: object): Observable<Reply> {
    return this.sendPostRequest(verb, body);
  }
}
