import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, Observable, tap, timeout } from 'rxjs';

import { AlertPresenterService, OpenAlert } from '../app/alerts/alert-presenter.service';
import { GoogleMapsService } from '../app/backoffice/google-maps.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { Session } from '../app/state/session';
import { NoFleetError } from '../backoffice/errors';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import type { OnboardingDriver } from './model/onboarding-driver';
import { OnboardingTask, onboardingTasks, tasksInOrder } from './model/onboarding-task';
import type { OnboardingDocumentTemplate } from './model/onboarding-template';
import type { OnboardingVehicle } from './model/onboarding-vehicle';

/** For what the driver's record is read. */
enum OnboardingClientContext {
  DEFAULT = 0,
  APPONBOARDING = 1,
}

export interface AdministrationReply {
  /** 0 for success. */
  readonly errorCode: number;
}

interface DriverReply extends AdministrationReply {
  readonly driver?: OnboardingDriver;
  readonly googleAddressSearch?: boolean;
}

interface VehicleReply extends AdministrationReply {
  readonly vehicle?: OnboardingVehicle;
}

export interface TemplatesReply extends AdministrationReply {
  readonly templates?: readonly OnboardingDocumentTemplate[];
}

export interface LicenceAuthorities extends AdministrationReply {
  readonly licenceAuthorities?: readonly { readonly shortName: string; readonly fullName: string }[];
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
  private readonly alerts = inject(AlertPresenterService);
  private readonly logger = inject(LoggingService).getLogger('OnboardingService');

  private failure?: Promise<OpenAlert>;
  /** How often the driver has changed the record: an answer that was asked for before knows nothing of it. */
  private changes = 0;

  /** Gives the driver's record, or nothing when the fleet refuses it, and keeps what it says in the app state. */
  getDriver(session: Session, appOnboarding = true): Observable<OnboardingDriver | undefined> {
    const { APPONBOARDING, DEFAULT } = OnboardingClientContext;
    const { changes } = this;
    return this.post<DriverReply>(session, 'getDriver', {
      version: '2.0',
      wantMugshot: true,
      clientContext: appOnboarding ? APPONBOARDING : DEFAULT,
    }).pipe(
      tap((reply) => {
        if (this.counts(reply, session) && changes === this.changes) {
          this.keep(reply);
        }
      }),
      map(({ driver }) => driver),
    );
  }

  /** Changes the given fields. A refusal is an answer too: look at its code. */
  updateDriver(session: Session, driver: Partial<OnboardingDriver>): Observable<AdministrationReply> {
    const { changes } = this;
    return this.post<DriverReply>(session, 'updateDriver', { version: '1.0', driver }).pipe(
      tap((reply: DriverReply) => {
        if (this.counts(reply, session)) {
          const current = changes === this.changes ? reply.driver : undefined;
          this.changeDriver((known) => current ?? { ...known, ...driver });
        }
      }),
    );
  }

  /** Has the kept record say what the fleet has just taken from the driver, until it is read again. */
  changeDriver(change: (known: OnboardingDriver) => OnboardingDriver): void {
    this.changes++;
    const known = this.appState.onboardingDriver.value;
    if (known) {
      this.appState.setOnboardingDriver(change(known));
    }
  }

  /** Gives the new vehicle, or nothing when the fleet refuses it. */
  vehicleOnboardCreate(
    session: Session,
    registrationNumber: string,
  ): Observable<OnboardingVehicle | undefined> {
    return this.post<VehicleReply>(session, 'vehicleOnboardCreate', {
      version: '1.0',
      registrationNumber,
    }).pipe(
      map((reply) => {
        if (this.counts(reply, session) && reply.vehicle) {
          this.appState.setOnboardingVehicle([
            ...(this.appState.onboardingVehicles.value ?? []),
            reply.vehicle,
          ]);
        }
        return reply.errorCode === 0 ? reply.vehicle : undefined;
      }),
    );
  }

  /** Gives the result code, 0 for success. */
  updateVehicle(
    session: Session,
    vehicle: Required<Pick<OnboardingVehicle, 'VehicleId' | 'make' | 'model' | 'colour'>>,
  ): Observable<number> {
    return this.post<AdministrationReply>(session, 'updateVehicle', { version: '1.0', vehicle }).pipe(
      map((reply) => {
        const vehicles = this.appState.onboardingVehicles.value;
        if (this.counts(reply, session) && vehicles) {
          this.appState.setOnboardingVehicle(
            vehicles.map((held) => (held.VehicleId === vehicle.VehicleId ? { ...held, ...vehicle } : held)),
          );
        }
        return reply.errorCode;
      }),
    );
  }

  /** Has a photo brought to the size that the fleet keeps. */
  rescaleImage(
    session: Session,
    mugshot: string,
  ): Observable<AdministrationReply & { readonly mugshot?: string }> {
    return this.post(session, 'driverMugshotRescale', { version: '2.0', mugshot });
  }

  listLicenceAuthority(session: Session): Observable<LicenceAuthorities> {
    return this.post(session, 'listLicenceAuthority', { version: '2.0' });
  }

  listDriverDocTemplates(session: Session): Observable<TemplatesReply> {
    return this.post(session, 'listDriverDocumentTemplates', { version: '2.0' });
  }

  listVehicleDocTemplates(session: Session): Observable<TemplatesReply> {
    return this.post(session, 'listVehicleDocumentTemplates', { version: '2.0' });
  }

  /** What the driver has to do. Never fails: without an answer it tells what was known last, and the driver knows. */
  async getAllTasks(driver?: OnboardingDriver): Promise<OnboardingTask[]> {
    try {
      const session = this.appState.session.value;
      const current = driver ?? (session && (await firstValue(this.getDriver(session))));
      if (!current) {
        throw new Error('There is no driver');
      }
      return onboardingTasks(current);
    } catch (error) {
      this.logger.warn('getAllTasks', error);
      await this.tellOfFailure();
      const known = this.appState.onboardingDriver.value;
      return tasksInOrder(known?.onboarding?.tasks ? known : null);
    }
  }

  /** Once, however often the same thing fails while the driver is away. */
  private async tellOfFailure(): Promise<void> {
    if (!this.failure) {
      this.failure = this.alerts.show({ message: 'error.genericOnboarding' });
      void this.failure.then(({ closed }) => closed).finally(() => (this.failure = undefined));
    }
    await this.failure;
  }

  /** Meanwhile the driver may have logged out, or another one in. */
  private counts({ errorCode }: Pick<AdministrationReply, 'errorCode'>, { jwt }: Session): boolean {
    return errorCode === 0 && this.appState.session.value?.jwt === jwt;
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
