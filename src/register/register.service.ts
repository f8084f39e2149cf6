import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, defer, filter, map, Observable, switchMap, tap, throwError } from 'rxjs';

import { DeviceDetailsService } from '../app/device/device-details.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { Environment } from '../app/state/environment';
import type { Session } from '../app/state/session';
import {
  DeviceType,
  DriverManagementService,
  DriverManagementVerb,
} from '../backoffice/driver-management.service';
import { ErrorIndication, isHandledError, mapHandledError } from '../backoffice/map-handled-error';
import type { DriverDemographic } from '../backoffice/model/driver-demographic';
import type { DriverAccountStatus, Fleet } from '../backoffice/model/fleet';
import { LoginService, NO_FLEET_ID } from '../login/login.service';
import { withoutSpaces } from '../login/model/phone-number';
import { firstValue } from '../ui/streams';
import { readIsoTime } from './model/iso-time';

/** How often a code may be tried when the server does not say. */
export const DEFAULT_VERIFY_ATTEMPTS = 7;

/** From when on a new code may be asked for, when the server does not say: as ISO 8601 text. */
export function defaultLockout(): string {
  return new Date(Date.now() + 30_000).toISOString();
}

interface RegisterReply {
  readonly driverUserID: number;
  readonly attemptsRemaining?: number;
  /** ISO 8601. */
  readonly lockedUntil?: string;
  readonly jwt?: string;
  readonly driverStatus?: DriverAccountStatus;
}

interface VerifyReply {
  readonly driverStatus: DriverAccountStatus;
  readonly verifyReq: number;
}

interface JoinReply {
  readonly jwt: string;
  /** The one fleet that the driver has joined. */
  readonly fleetList: Fleet;
  readonly urlDvla?: string;
}

/** Nothing on success, else the server's refusal, which is for the form to show. Other failures fail the stream. */
type Outcome = Observable<ErrorIndication | undefined>;

/** What a driver without an account, a fleet or a password asks of driver management. */
@Injectable({ providedIn: 'root' })
export class RegisterService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly device = inject(DeviceDetailsService);
  private readonly driverManagement = inject(DriverManagementService);
  private readonly loginService = inject(LoginService);

  /** The details of the account kept on this phone, and again whenever that changes. */
  readonly userDemographics: Observable<DriverDemographic | undefined> = this.deviceStore.user.pipe(
    map((user) => user?.id),
    filter((id) => id != null),
    concatMap((id) => this.loginService.driverManagementDetails(id)),
    map(({ demographic }) => demographic),
  );

  getPlatform(): DeviceType {
    return this.loginService.getPlatform();
  }

  /** Begins an account, which becomes the one kept on this phone, and has a code sent to the phone number. */
  register(phoneNumber?: string, password?: string, siteId?: string): Outcome {
    return defer(() => this.getDevice()).pipe(
      switchMap((device) =>
        this.driverManagement.post<RegisterReply>(DriverManagementVerb.REGISTER, {
          device: this.getPlatform(),
          fleetSiteID: siteId || Environment.siteId || undefined,
          ...device,
          pushID: 'TEST',
          phoneNumber,
          password,
        }),
      ),
      tap((reply) => {
        // First of all: the session opens the records of this driver.
        if (phoneNumber !== undefined) {
          this.keepUser(reply.driverUserID, phoneNumber);
        }
        this.appState.setSession(codeSent(reply));
      }),
      mapHandledError(),
    );
  }

  /** Has a new code sent for the registration that this device has begun. */
  resendVerificationCode(): Outcome {
    return this.register();
  }

  verify(verifyCode: string): Outcome {
    return this.driverManagement.post<VerifyReply>(DriverManagementVerb.VERIFY, { verifyCode }).pipe(
      tap(({ driverStatus, verifyReq: verificationRequirement }) =>
        this.appState.setSession({ driverStatus, verificationRequirement }),
      ),
      mapHandledError(),
    );
  }

  sendInviteCode(inviteCode: string): Outcome {
    return this.sendWhitelabelInviteCode(inviteCode).pipe(mapHandledError());
  }

  /** Joins the fleet of the code, or with an empty one that of the build; the session goes on as its driver. */
  sendWhitelabelInviteCode(inviteCode: string): Observable<unknown> {
    return this.driverManagement
      .post<JoinReply>(DriverManagementVerb.JOIN_SYSTEM, { inviteCode })
      .pipe(tap(({ fleetList: fleet, jwt, urlDvla }) => this.appState.setSession({ fleet, jwt, urlDvla })));
  }

  /** Has a code sent to a driver who forgot the password. */
  requestVerifyCode(loginID: string): Outcome {
    return this.recoverPassword({ loginID, phase: 1 }).pipe(mapHandledError());
  }

  sendVerifyCode(loginID: string, verifyCode: string): Outcome {
    return this.recoverPassword({ loginID, verifyCode, phase: 2 }).pipe(mapHandledError());
  }

  /** Sets the password and logs in with it. */
  sendNewPassword(loginID: string, verifyCode: string, newPassword: string): Outcome {
    return this.recoverPassword({ loginID, verifyCode, newPassword, phase: 3 }).pipe(
      switchMap(({ fleet }) => this.loginService.login(loginID, newPassword, fleet?.fleetID || NO_FLEET_ID)),
      mapHandledError(),
    );
  }

  changePassword(currentPassword: string, newPassword: string): Outcome {
    return this.driverManagement
      .post(DriverManagementVerb.SET_PASSWORD, { currentPassword, newPassword })
      .pipe(mapHandledError());
  }

  /** Changes the given details. A refusal fails with its text, which a form page shows as an alert. */
  sendDetails(demographic: Partial<DriverDemographic>): Observable<undefined> {
    return this.driverManagement.post(DriverManagementVerb.UPDATE_DETAILS, { demographic }).pipe(
      map(() => {
        if (demographic.mobileTelNo) {
          this.appState.setSession({ changedPhoneNumber: demographic.mobileTelNo });
        }
        return undefined;
      }),
      catchError((failure: unknown) =>
        isHandledError(failure)
          ? failure.translatableMessage.pipe(switchMap((text) => throwError(() => text)))
          : throwError(() => failure),
      ),
    );
  }

  private recoverPassword(request: object): Observable<{ readonly fleet?: Partial<Fleet> }> {
    return this.driverManagement.post(DriverManagementVerb.FORGOTTEN_PASSWORD, {
      ...request,
      fleetSiteID: Environment.siteId || undefined,
    });
  }

  private async getDevice(): Promise<object> {
    const deviceID = await firstValue(this.deviceStore.deviceId);
    return { appVersion: await this.device.appVersionNumber, deviceID };
  }

  private keepUser(id: number, phoneNumber: string): void {
    const isSameAccount = id === this.deviceStore.user.value?.id;
    this.deviceStore.setUser({
      id,
      name: phoneNumber,
      // The next login needs it.
      phoneNo: withoutSpaces(phoneNumber),
      // Nobody registers with the face of the driver before.
      ...(isSameAccount ? {} : { pictureUrl: null }),
    });
  }
}

function codeSent({ attemptsRemaining, lockedUntil, jwt, driverStatus }: RegisterReply): Partial<Session> {
  return {
    verifyAttemptsRemain: attemptsRemaining ?? DEFAULT_VERIFY_ATTEMPTS,
    verifyLockoutTS: readIsoTime(lockedUntil ?? '')?.toISOString() ?? defaultLockout(),
    ...(jwt ? { jwt, driverStatus } : {}),
  };
}
