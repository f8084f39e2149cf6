import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  catchError,
  defer,
  filter,
  first,
  ignoreElements,
  map,
  merge,
  Observable,
  skip,
  startWith,
  Subject,
  switchMap,
  takeUntil,
  tap,
  timeout,
  TimeoutError,
} from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { GoogleMapsService } from '../app/backoffice/google-maps.service';
import { DeviceDetailsService } from '../app/device/device-details.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverStateChanges } from '../app/state/driver-state';
import { SessionReplayService } from '../app/survey/session-replay.service';
import { hasNoAnswer } from '../backoffice/errors';
import { linkAddress } from '../dispatch/link/link-address';
import { DriverConfig } from '../dispatch/model/driver-config';
import { ConnectionClosed, LinkState } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { DriverVehiclesService } from './driver-vehicles.service';
import { DriverVehicle } from './model/driver-vehicle';
import { SelectVehicleService } from './select-vehicle.service';
import { ShiftServices } from './shift-services';
import { SignOnMessagesBase, SignOnResponse } from './sign-on-messages.base';
import { SignOnSettingsService } from './sign-on-settings.service';

/** How long the link may take to open, and then the server to answer. */
const patience = 30_000;

/** Whoever ends a shift, the driver's break and wishes end with it. */
const offShift: DriverStateChanges = {
  isSigningOn: false,
  isSignedOn: false,
  wantsBookingOn: false,
  wantsPromotion: false,
  wantsBreak: false,
  onBreak: false,
};

/** The driver is not signed on. The message is for the driver. */
export class SignOnFailed extends Error {
  override readonly name = 'SignOnFailed';
}

/**
 * Signs the driver on with a vehicle, and off again. The app state tells whether a shift is on, and everything that
 * runs during one follows that.
 */
@Injectable({ providedIn: 'root' })
export class SignOnHandler extends SignOnMessagesBase {
  private readonly logger = inject(LoggingService).getLogger('SignOnHandler');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly device = inject(DeviceDetailsService);
  private readonly maps = inject(GoogleMapsService);
  private readonly driverVehicles = inject(DriverVehiclesService);
  private readonly vehicleSelection = inject(SelectVehicleService);
  private readonly settings = inject(SignOnSettingsService);
  private readonly translate = inject(TranslateService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly replay = inject(SessionReplayService);
  private readonly services = inject(ShiftServices);

  /** What comes late, for a shift that has ended, counts for none. */
  private readonly shiftConfig = this.configMessage.pipe(
    filter(() => {
      const { isSigningOn, isSignedOn } = this.appState.driverStatus.value;
      return isSigningOn || isSignedOn;
    }),
  );
  /** From the tap that begins the shift to its end: whoever signs on meanwhile, as by a second tap, joins it. */
  private shift?: Promise<SignOnResponse>;
  private signingOff?: Promise<void>;
  /** Ends a sign-on that still waits for something. */
  private readonly signOffs = new Subject<void>();

  constructor() {
    super();
    this.signOnMessage.subscribe((answer) => this.onAnswer(answer));
    this.shiftConfig.subscribe((config) => this.onConfig(config));
    this.appState.isSignedOn
      .pipe(
        skip(1),
        filter((isSignedOn) => !isSignedOn),
      )
      .subscribe(() => this.onShiftEnd());
    this.appState.isLoggedOn
      .pipe(filter((isLoggedOn) => !isLoggedOn && this.appState.driverStatus.value.isSigningOn))
      .subscribe(() => this.signOff().catch((error: unknown) => this.logger.warn('signOff', error)));
  }

  /**
   * Gives the server's yes, which may carry a text for the driver, or fails with a `SignOnFailed`. Null in place of a
   * text for whoever shows the driver that it takes a while.
   */
  signOn(loadingText?: string | null): Observable<SignOnResponse> {
    return defer(() => (this.shift ??= this.beginShift(loadingText)));
  }

  /** Leaves the driver signed off in any case; fails when the server could not be told. */
  signOff(): Promise<void> {
    this.signOffs.next();
    return (this.signingOff ??= this.endShift().finally(() => (this.signingOff = undefined)));
  }

  private async beginShift(loadingText?: string | null): Promise<SignOnResponse> {
    const endLoading = loadingText === null ? null : this.alerts.showLoading(loadingText);
    this.appState.setDriverStatus({ isSigningOn: true });
    const signedOff = this.signOffs.pipe(
      map(() => {
        throw new ConnectionClosed();
      }),
    );
    try {
      return await firstValue(merge(this.attempt(), signedOff));
    } catch (failure) {
      this.shift = undefined;
      this.appState.setDriverStatus(offShift);
      if (!this.signingOff) {
        void this.websocket.close();
      }
      throw this.explain(failure);
    } finally {
      endLoading?.();
    }
  }

  private attempt(): Observable<SignOnResponse> {
    return defer(async () => this.signingOff?.catch(() => undefined)).pipe(
      switchMap(() => this.selectVehicle()),
      switchMap((vehicle) =>
        defer(() => this.services.started).pipe(
          timeout(patience),
          switchMap(() => this.openLink()),
          switchMap(() => this.ask(vehicle)),
          tap(() => {
            this.settings.send(vehicle);
            this.askUntilConfigured(vehicle);
          }),
        ),
      ),
    );
  }

  private selectVehicle(): Observable<DriverVehicle> {
    return this.vehicleSelection.select().pipe(
      catchError((error: unknown) => {
        throw this.failed(hasNoAnswer(error) ? 'error.noConnection' : 'error.driverVehicleCheck', error);
      }),
      map((vehicle) => {
        if (!vehicle) {
          const isLocked = this.driverVehicles.lockedVehicleId !== undefined;
          throw this.failed(`error.websocket.${isLocked ? 'NoVehicleAfterLockdown' : 'NoVehicle'}`);
        }
        return vehicle;
      }),
    );
  }

  private openLink(): Observable<void> {
    const fleetURL = this.appState.session.value?.fleet?.fleetURL;
    if (!fleetURL) {
      throw this.failed('error.websocket.NoFleet');
    }
    return this.deviceStore.deviceId.pipe(
      switchMap((deviceId) => {
        // A shift that the server has ended leaves its link open.
        void this.websocket.close();
        return this.websocket.connect(linkAddress(fleetURL, deviceId));
      }),
      timeout(patience),
    );
  }

  private ask(vehicle: DriverVehicle): Observable<SignOnResponse> {
    this.driverVehicles.setLastVehicle(vehicle);
    // A link that drops takes the request or its answer with it, and then opens again.
    const requests = this.websocket.reopened.pipe(
      startWith(undefined),
      tap(() => void this.sendRequest(vehicle)),
      ignoreElements(),
    );
    return merge(this.signOnMessage, requests).pipe(
      timeout(patience),
      tap(({ isSignedOn, message }) => {
        if (!isSignedOn) {
          throw message ? new SignOnFailed(message) : this.failed('error.generic');
        }
      }),
    );
  }

  /** The configuration follows the answer. A link that drops in between takes it along, and no offer could be shown. */
  private askUntilConfigured(vehicle: DriverVehicle): void {
    const signedOff = this.appState.isSignedOn.pipe(filter((isSignedOn) => !isSignedOn));
    this.websocket.reopened
      .pipe(takeUntil(merge(this.shiftConfig, signedOff)))
      .subscribe(() => void this.sendRequest(vehicle));
  }

  /** A request that cannot be sent is one without an answer. */
  private async sendRequest({ registration }: DriverVehicle): Promise<void> {
    try {
      await this.sendSignOn({
        jwt: this.appState.session.value?.jwt ?? null,
        regNo: registration,
        serialNo: await firstValue(this.deviceStore.deviceId),
        deviceDetails: await this.device.deviceDetails,
        lockdownDetails: this.deviceStore.lockdownDetails.value,
        bundleId: await this.device.bundleID,
      });
    } catch (error) {
      this.logger.warn('signOn', error);
    }
  }

  private async endShift(): Promise<void> {
    // A sign-on that still waits for its link has told the server nothing.
    const isKnown = this.appState.isSignedOn.value || this.websocket.readyState.value === LinkState.OPEN;
    this.appState.setDriverStatus(offShift);
    try {
      if (isKnown) {
        await this.sendSignOff();
      }
    } finally {
      await this.websocket.close();
    }
  }

  private onAnswer({ isSignedOn, message, ...details }: SignOnResponse): void {
    // The answer to a sign-on that the driver, or the fleet, has ended meanwhile.
    if (this.signingOff) {
      return;
    }
    const isEnd = this.appState.isSignedOn.value && !isSignedOn;
    if (isSignedOn) {
      this.appState.setSession(details);
      if (this.replay.isRunning) {
        void this.replay.identify();
      }
    }
    this.appState.setDriverStatus(isSignedOn ? { isSignedOn, isSigningOn: false } : offShift);
    if (isEnd) {
      void this.alerts.show({ header: 'forceSignOff.title', message: { text: message }, hasNotice: true });
    }
  }

  private onConfig(driverConfig: DriverConfig): void {
    this.appState.setSession({ driverConfig });
    this.maps.setGoogleMapsApiKey(driverConfig.googleMapsKey ?? '');
    this.maps.setGoogleMapUrl(driverConfig.googleMapsWebUrl ?? '');
    if (driverConfig.mailOptions) {
      this.deviceStore.setPreDefinedMsgs(driverConfig.mailOptions);
    }
  }

  private onShiftEnd(): void {
    this.shift = undefined;
    this.appState.setIsOnJobOffer(0);
    this.appState.setIsOnFojOffer(0);
    // The fleet's settings stay until a job that is still held is paid, unless those of the next shift come first.
    this.deviceStore.activeJob
      .pipe(
        first((job) => !job),
        takeUntil(this.shiftConfig),
      )
      .subscribe(() => this.dropConfig());
  }

  private dropConfig(): void {
    // A logout has taken it along.
    if (this.appState.driverConfig.value) {
      this.appState.setSession({ driverConfig: null });
    }
  }

  private explain(failure: unknown): SignOnFailed {
    if (failure instanceof SignOnFailed) {
      this.logger.info('signOn', failure.message, failure.cause);
      return failure;
    }
    this.logger.error('signOn', failure);
    const isKnown = failure instanceof TimeoutError || failure instanceof ConnectionClosed;
    return this.failed(isKnown ? `error.websocket.${failure.name}` : 'error.generic');
  }

  private failed(text: string, cause?: unknown): SignOnFailed {
    return new SignOnFailed(this.translate.instant(text) as string, { cause });
  }
}
