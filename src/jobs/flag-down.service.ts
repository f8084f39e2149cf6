import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { Observable, Subject, timeout, TimeoutError } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { SteadyClock } from '../app/device/steady-clock';
import { jobPage } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ReconnectionService } from '../dispatch/link/reconnection.service';
import { WsMessage, WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { LocationProvider } from '../location/location-provider';
import { LoggingService } from '../logging/logging.service';
import { MsgAckVersion } from '../signon/sign-on-messages.base';
import { firstValue } from '../ui/streams';
import { ActiveJob } from './model/active-job';
import { canSelectTariff } from './model/fare-meter-tariff';
import { DespatchMethod, JobProgression, StopOrder, StopReport } from './model/job-record';
import { StopReportService } from './stop-report.service';

const ackTimeout = 10_000;

/** Starts the job of a passenger who was taken on in the street. */
@Injectable({ providedIn: 'root' })
export class FlagDownService {
  private readonly logger = inject(LoggingService).getLogger('FlagDownService');
  private readonly clock = inject(SteadyClock);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly websocket = inject(WebsocketService);
  private readonly reconnection = inject(ReconnectionService);
  private readonly reports = inject(StopReportService);
  private readonly location = inject(LocationProvider);
  private readonly errors = inject(ErrorAlertController);
  private readonly alerts = inject(AlertPresenterService);
  private readonly navigation = inject(NavController);
  private readonly translate = inject(TranslateService);

  private isStarting = false;
  private readonly starts = new Subject<void>();
  /** The driver has taken a passenger on. */
  readonly streetHireStarts: Observable<void> = this.starts;

  /** From the driver's tap until the street hire is paid or has its number: no other job takes its place. */
  get isOnStreetHire(): boolean {
    const job = this.deviceStore.activeJob.value;
    return this.isStarting || (!!job && job.id == null);
  }

  /** Does nothing where the fleet has no street hires, or while the driver has a job. */
  async sendFlagDown(): Promise<void> {
    const config = this.appState.driverConfig.value;
    if (!config?.canFlagDown) {
      this.logger.info('sendFlagDown', 'Flag down is disabled in config');
      return;
    }
    if (this.isStarting || this.deviceStore.activeJob.value) {
      return;
    }
    this.isStarting = true;
    this.starts.next();
    try {
      await this.start(config);
    } finally {
      this.isStarting = false;
    }
  }

  private async start(config: DriverConfig): Promise<void> {
    const isAcknowledged =
      (this.appState.session.value?.ondrelMsgAckVersion ?? MsgAckVersion.LEVEL_1) > MsgAckVersion.LEVEL_1;
    const hire = Object.assign(new WsMsg.StreetHire(), { pob: true });
    const unsent: StopReport[] = isAcknowledged ? [] : [{ kind: 'street-hire' }];
    if (config.shouldConvertStreetHireToJob) {
      unsent.push({ kind: 'job-wanted', fareAllAvailableTariffs: canSelectTariff(config) });
    }
    const creation = this.createJob(unsent);
    if (isAcknowledged && !(await this.alerts.whileLoading(undefined, () => this.isTaken(hire)))) {
      return;
    }
    const job = await creation;
    this.deviceStore.setActiveJob(job);
    // Passengers are taken on in dead spots too: the server then hears of it as soon as the link is back.
    this.reports.sendAll();
    await this.navigation.navigateRoot(jobPage(job));
  }

  /** Whether the server has taken note of the street hire. The driver is told when it has not. */
  private async isTaken(hire: WsMessage<'StreetHire'>): Promise<boolean> {
    try {
      await firstValue(
        this.websocket.sendThenRespond(hire).pipe(timeout(ackTimeout), this.reconnection.reconnectOp()),
      );
      return true;
    } catch (error) {
      this.logger.error('isTaken', error);
      void this.errors.showToast(
        error instanceof TimeoutError ? ErrorCode.STREET_HIRE_TIMEOUT : ErrorCode.STREET_HIRE,
      );
      return false;
    }
  }

  /** The passenger is on board, and the server has yet to give the job a number. */
  private async createJob(unsent: readonly StopReport[]): Promise<ActiveJob> {
    // Without a position the pickup has none; the driver must not wait for one with a passenger in the car.
    const fix = await this.location.getCurrentPosition().catch(() => null);
    const time = this.clock.stamp();
    const job = ActiveJob.init({
      time,
      // The meter charges from then on, and the server will give the job another time.
      acceptedTime: time,
      isFlagDownJob: true,
      despatchMethod: DespatchMethod.NO_DESPATCH,
      jobProgression: JobProgression.POB,
      currentDestinationIndex: 1,
      stops: [
        {
          order: StopOrder.PICKUP,
          movementOrdinal: 0,
          address: this.translate.instant('flagDown.defaultPickup') as string,
          latitude: fix?.latitude,
          longitude: fix?.longitude,
          queue: this.appState.currentQueue.value ?? undefined,
          unsent,
        },
        {
          order: StopOrder.DROPOFF,
          movementOrdinal: 0,
          address: this.translate.instant('flagDown.defaultDropoff') as string,
        },
      ],
    });
    job.calcRepriceOnComplete(false);
    return job;
  }
}
