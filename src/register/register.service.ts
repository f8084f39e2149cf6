import { inject, Injectable } from '@angular/core';
import { Observable, tap } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DriverManagementService, DriverManagementVerb } from '../backoffice/driver-management.service';
import type { Fleet } from '../backoffice/model/fleet';

interface JoinReply {
  readonly jwt: string;
  /** The one fleet that the driver has joined. */
  readonly fleetList: Fleet;
  readonly urlDvla?: string;
}

/** What a driver without an account or a fleet asks of driver management. */
@Injectable({ providedIn: 'root' })
export class RegisterService {
  private readonly appState = inject(AppStateService);
  private readonly driverManagement = inject(DriverManagementService);

  /** Joins the fleet of the code, or with an empty one that of the build; the session goes on as its driver. */
  sendWhitelabelInviteCode(inviteCode: string): Observable<unknown> {
    return this.driverManagement
      .post<JoinReply>(DriverManagementVerb.JOIN_SYSTEM, { inviteCode })
      .pipe(tap(({ fleetList: fleet, jwt, urlDvla }) => this.appState.setSession({ fleet, jwt, urlDvla })));
  }
}
