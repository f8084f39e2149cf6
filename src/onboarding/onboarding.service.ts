import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, Observable, tap, timeout } from 'rxjs';

import { GoogleMapsService } from '../app/backoffice/google-maps.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { Session } from '../app/state/session';
import { NoFleetError } from '../backoffice/errors';
import type { OnboardingDriver } from './model/onboarding-driver';

/** For what the driver's record is read. */
enum OnboardingClientContext {
  DEFAULT = 0,
  APPONBOARDING = 1,
}

interface DriverReply {
  /** 0 for success. */
  readonly errorCode: number;
  readonly driver?: OnboardingDriver;
  readonly googleAddressSearch?: boolean;
}

/** How long an answer may take, in milliseconds. */
const TIME_LIMIT = 30_000;

/** The fleet's driver administration, which keeps the driver's record. */
@Injectable({ providedIn: 'root' })
export class OnboardingService {
  private readonly http = inject(HttpClient);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly maps = inject(GoogleMapsService);

  /** Gives the driver's record, or nothing when the fleet refuses it, and keeps what it says in the app state. */
  getDriver(session: Session, appOnboarding = true): Observable<OnboardingDriver | undefined> {
    const { APPONBOARDING, DEFAULT } = OnboardingClientContext;
    return this.post<DriverReply>(session, 'getDriver', {
      version: '2.0',
      wantMugshot: true,
      clientContext: appOnboarding ? APPONBOARDING : DEFAULT,
    }).pipe(
      tap((reply) => {
        // Meanwhile the driver may have logged out, or another one in.
        if (reply.errorCode === 0 && this.appState.session.value?.jwt === session.jwt) {
          this.keep(reply);
        }
      }),
      map(({ driver }) => driver),
    );
  }

  private keep({ driver, googleAddressSearch }: DriverReply): void {
    this.maps.setGoogleAddressSearchEnabled(!!googleAddressSearch);
    if (!driver) {
      return;
    }
    this.appState.setOnboardingDriver(driver);
    if (driver.documentOwnerVehiclesEx) {
      this.appState.setOnboardingVehicle(driver.documentOwnerVehiclesEx);
    }
    if (this.appState.isWhitelabelApp) {
      const { fullName: name = this.deviceStore.user.value?.name ?? null, mugshot = null } = driver;
      this.deviceStore.setUser({ name, pictureUrl: mugshot && asDataAddress(mugshot) });
    }
  }

  private post<Reply>({ jwt, fleet }: Session, verb: string, body: object): Observable<Reply> {
    if (!jwt) {
      throw new Error('JWT is missing');
    }
    if (!fleet?.urlAdminWS) {
      throw new NoFleetError();
    }
    return this.http
      .post<Reply>(`${fleet.urlAdminWS}?${verb}`, body, { headers: { Authorization: `Bearer ${jwt}` } })
      .pipe(timeout(TIME_LIMIT));
  }
}

function asDataAddress(photo: string): string {
  return photo.startsWith('data:') ? photo : `data:image/jpeg;base64,${photo}`;
}
