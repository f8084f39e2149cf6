import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { combineLatest, concatMap, defer, map, Observable, of } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceDetailsService } from '../app/device/device-details.service';
import { LoggedOnGuard } from '../app/routing/logged-on.guard';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { Environment } from '../app/state/environment';
import type { StoredUser } from '../app/state/stored-records';
import {
  DeviceType,
  DriverManagementService,
  DriverManagementVerb,
} from '../backoffice/driver-management.service';
import { UnhandledError } from '../backoffice/errors';
import type { DriverDemographic } from '../backoffice/model/driver-demographic';
import { DriverAccountStatus, Fleet } from '../backoffice/model/fleet';
import { LoggingService } from '../logging/logging.service';
import { Platform } from '../platform/platform';
import { SignOnControl } from '../signon/sign-on-control';
import { injectLazy, untilLoaded } from '../ui/inject-lazy';
import { firstValue } from '../ui/streams';
import { withoutSpaces } from './model/phone-number';
import { tokenExpiry } from './model/token-expiry';

/** Logs in without asking for a fleet. */
export const NO_FLEET_ID = -1;

interface LoginReply {
  readonly jwt?: string;
  readonly driverUserID: number;
  readonly fleet?: Fleet;
  readonly driverStatus?: DriverAccountStatus;
  readonly verifyReq?: number;
  readonly urlDvla?: string;
  readonly canDeleteDriver?: boolean;
  readonly mockGpsSignOffEnabled?: boolean;
}

/** The one place where a driver is logged in and out. */
@Injectable({ providedIn: 'root' })
export class LoginService {
  private readonly logger = inject(LoggingService).getLogger('LoginService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly device = inject(DeviceDetailsService);
  private readonly platform = inject(Platform);
  private readonly driverManagement = inject(DriverManagementService);
  private readonly driverDeviceDetails = injectLazy(() =>
    import('./driver-device-details.service').then((m) => m.DriverDeviceDetailsService),
  );
  private readonly signOnControl = inject(SignOnControl);
  private readonly alerts = inject(AlertPresenterService);
  private readonly navigation = inject(NavController);
  private readonly loggedOnGuard = inject(LoggedOnGuard);
  private readonly translate = inject(TranslateService);

  /** The account kept on this phone. */
  readonly user = this.deviceStore.user;
  readonly isLoggedOn = this.appState.isLoggedOn;

  /** The fleets of the kept account, the last one used first; null while none is kept. */
  readonly availableFleets: Observable<readonly Fleet[] | null> = combineLatest([
    this.deviceStore.deviceId,
    this.user,
  ]).pipe(concatMap(([deviceID, user]) => (user?.id ? this.getFleetList(user.id, deviceID) : of(null))));

  /**
   * Logs in a kept account, or the one of a login id that the driver typed, and ends when the session stands. A phone
   * that is locked to a fleet logs in to that one, whatever fleet is asked for.
   */
  login(user: StoredUser | string, password: string, fleetId?: number): Observable<void> {
    return defer(() => this.startSession(user, password, fleetId));
  }

  driverManagementDetails(driverUserID: number): Observable<{ readonly demographic?: DriverDemographic }> {
    return this.driverManagement.post(DriverManagementVerb.DETAILS, { driverUserID });
  }

  /** The test user logs in to a fleet of its own, in every build. */
  isTestUser(user: StoredUser | string): boolean {
    const phoneNo = typeof user === 'string' ? user : user.phoneNo;
    return Environment.testUserPhoneNo !== '' && phoneNo === Environment.testUserPhoneNo;
  }

  getPlatform(): DeviceType {
    return this.platform.isIos
      ? DeviceType.iOS
      : this.platform.isAndroid
        ? DeviceType.ANDROID
        : DeviceType.BROWSER;
  }

  /** Signs off first. Without `force` a signed-on driver is asked, and stays logged in unless the answer is yes. */
  async logout(force = false, clearUser = false): Promise<void> {
    if (!force && this.appState.isSignedOn.value && !(await this.isSure())) {
      return;
    }
    if (this.appState.isSignedOn.value) {
      this.logger.info('logout', 'signing off', `clear user: ${clearUser}`);
      await this.signOnControl
        .signOff()
        .catch((error: unknown) => this.logger.warn('logout', 'logging out all the same', error));
    }
    this.appState.clearSession();
    if (clearUser) {
      this.deviceStore.clearUser();
    }
    if (this.appState.isWhitelabelApp) {
      void this.navigation.navigateBack(this.loggedOnGuard.signInRoute);
    } else {
      await this.navigation.navigateBack('/');
    }
  }

  private isSure(): Promise<boolean> {
    return this.alerts.confirm({
      header: 'signOff.confirmation.header',
      message: 'signOff.confirmation.message',
    });
  }

  private async startSession(user: StoredUser | string, password: string, fleetId?: number): Promise<void> {
    const isTestLogin = this.isTestUser(user);
    const isFleetBuild = this.appState.isWhitelabelApp && !isTestLogin;
    const reply = await firstValue(
      this.driverManagement.post<LoginReply>(DriverManagementVerb.LOGIN, {
        fleetSiteID: isFleetBuild ? Environment.siteId : undefined,
        deviceID: await firstValue(this.deviceStore.deviceId),
        device: this.getPlatform(),
        appVersion: await this.device.appVersionNumber,
        fleetID: (isTestLogin && Environment.testUserFleetID) || this.fleetToAskFor(fleetId),
        ...(typeof user === 'string' ? { loginID: user } : { driverUserID: user.id, loginID: user.phoneNo }),
        password,
      }),
    );
    this.checkToken(reply.jwt);
    const known = typeof user === 'string' ? { name: user, phoneNo: user, pictureUrl: null } : user;
    // First of all: the session opens the records of this driver.
    this.deviceStore.setUser({ ...known, id: reply.driverUserID });
    this.appState.setSession({
      jwt: reply.jwt,
      // The driver of a build for one fleet always belongs to it.
      fleet: (fleetId !== NO_FLEET_ID || isFleetBuild) && reply.fleet ? reply.fleet : null,
      driverStatus: reply.driverStatus ?? DriverAccountStatus.UNKNOWN,
      verificationRequirement: reply.verifyReq ?? 0,
      urlDvla: reply.urlDvla,
      canDeleteDriver: reply.canDeleteDriver,
      mockGpsSignOffEnabled: reply.mockGpsSignOffEnabled,
    });

    const { demographic } = await firstValue(this.driverManagementDetails(reply.driverUserID));
    const phoneNo = demographic?.mobileTelNo || known.phoneNo;
    this.deviceStore.setUser({
      id: reply.driverUserID,
      name: demographic?.fullname || known.name,
      pictureUrl: demographic?.mugshot ?? null,
      // The next login needs it.
      phoneNo: phoneNo && withoutSpaces(phoneNo),
    });
    void untilLoaded(this.driverDeviceDetails).then((details) => details.setDriverDeviceDetails());
  }

  /** Without a token that lasts, the app would take the driver for logged out again at once. */
  private checkToken(jwt: string | undefined): void {
    const expiry = tokenExpiry(jwt ?? null);
    // The server has just made it, so it is the phone that has the wrong time.
    const reason = !jwt ? 'login.incomplete' : expiry !== null && expiry <= Date.now() && 'login.wrongClock';
    if (reason) {
      throw new UnhandledError(new Error(reason), this.translate.get(reason) as Observable<string>);
    }
  }

  private fleetToAskFor(fleetId: number | undefined): number | undefined {
    return fleetId === NO_FLEET_ID ? undefined : this.deviceStore.lockdownDetails.value?.fleetID || fleetId;
  }

  private getFleetList(driverUserID: number, deviceID: string): Observable<readonly Fleet[]> {
    return this.driverManagement
      .post<{ fleetList?: readonly Fleet[] }>(DriverManagementVerb.LIST_FLEETS, { driverUserID, deviceID })
      .pipe(map(({ fleetList = [] }) => [...fleetList].sort(byLastLogin)));
  }
}

function byLastLogin(a: Fleet, b: Fleet): number {
  const [first, second] = [a.lastLogin ?? '', b.lastLogin ?? ''];
  return first === second ? 0 : first < second ? 1 : -1;
}
