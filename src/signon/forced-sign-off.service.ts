import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { BehaviorSubject, combineLatest, filter, map, merge, Observable } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertTexts } from '../app/alerts/alert-texts.service';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LocationProvider } from '../location/location-provider';
import { LoggingService } from '../logging/logging.service';
import { LoginService } from '../login/login.service';
import { AlarmMessageService } from './alarm-message.service';
import { SignOnHandler } from './sign-on-handler';
import { ForcedSignOff } from './sign-on-messages.base';

/** Ends the shift when the control centre says so, or when the phone makes up its position. */
@Injectable({ providedIn: 'root' })
export class ForcedSignOffService {
  private readonly logger = inject(LoggingService).getLogger('ForcedSignOffService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly location = inject(LocationProvider);
  private readonly signOnHandler = inject(SignOnHandler);
  private readonly loginService = inject(LoginService);
  private readonly alarm = inject(AlarmMessageService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly texts = inject(AlertTexts);
  private readonly navigation = inject(NavController);

  /** What waits for the end of the job; a later order takes the place of an earlier one. */
  private readonly pending = new BehaviorSubject<ForcedSignOff | null>(null);

  private isRaisingAlarm = false;

  /** The driver will be signed off when the job is done, and so needn't be booked on again. */
  get isPendingForceSignOff(): boolean {
    return this.pending.value !== null || this.isRaisingAlarm;
  }

  onReady(): void {
    merge(this.signOnHandler.forceSignOffMessage, this.mockedPosition()).subscribe((order) =>
      this.pending.next(order),
    );
    // A driver who has signed off meanwhile is not to be signed off from the next shift.
    this.appState.isSignedOn
      .pipe(filter((isSignedOn) => !isSignedOn))
      .subscribe(() => this.pending.next(null));
    combineLatest([this.pending, this.deviceStore.activeJob]).subscribe(([order, job]) => {
      if (order && (order.cancelJob || !job)) {
        this.pending.next(null);
        void (order.mockGpsDetected ? this.raiseAlarm(order) : this.onForceSignoff(order));
      }
    });
  }

  /** Positions keep coming, and one sign-off is enough. */
  private mockedPosition(): Observable<ForcedSignOff> {
    return this.location.isDeviceReportingMockLocationsObservable.pipe(
      filter(
        (isMocked) =>
          isMocked &&
          !this.isPendingForceSignOff &&
          this.appState.isSignedOn.value &&
          !!this.appState.session.value?.mockGpsSignOffEnabled,
      ),
      map(() => ({
        reason: this.texts.plain('error.mockGPSForceSignOff') + this.texts.plain('error.mockGPSSuffix'),
        cancelJob: false,
        mockGpsDetected: true,
      })),
    );
  }

  /** First of all: the sign-off closes the link, and an alarm still on its way would go with it. */
  private async raiseAlarm({ reason, cancelJob }: ForcedSignOff): Promise<void> {
    this.isRaisingAlarm = true;
    await this.alarm.send(this.texts.plain('error.mockGPSAlarmMsg'));
    this.isRaisingAlarm = false;
    if (this.appState.isSignedOn.value) {
      // A job that the driver has accepted meanwhile comes first.
      this.pending.next({ reason, cancelJob });
    }
  }

  private async onForceSignoff({ reason, cancelJob }: ForcedSignOff): Promise<void> {
    this.logger.info('onForceSignoff', 'signing off', reason);
    if (cancelJob) {
      this.deviceStore.clearActiveJob();
      void this.navigation.navigateRoot(AppRoute.Home);
    }
    void this.alerts.show({ header: 'forceSignOff.title', message: { text: reason }, hasNotice: true });
    await this.signOnHandler
      .signOff()
      .catch((error: unknown) => this.logger.warn('onForceSignoff', 'signed off all the same', error));
    if (this.deviceStore.lockdownDetails.value?.fleetID) {
      // The next driver of a shared phone starts at the login.
      await this.loginService.logout(true);
    }
  }
}
