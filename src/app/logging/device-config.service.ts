import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import {
  BehaviorSubject,
  catchError,
  combineLatest,
  distinctUntilChanged,
  EMPTY,
  map,
  Observable,
  switchMap,
  timeout,
} from 'rxjs';

import { DriverStatusCodec } from '../../dispatch/messages/driver-status-codec';
import { LoggingConfig, LoggingService } from '../../logging/logging.service';
import { ObservableValue } from '../../ui/streams';
import { DeviceDetailsService } from '../device/device-details.service';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { Environment } from '../state/environment';
import { NpsSurveyService } from '../survey/nps-survey.service';
import { LogExtras, TolvexLogApiAppender } from './tolvex-log-api-appender';
import { injectLazy } from '../../ui/inject-lazy';

/** How long the answer may take, in milliseconds. */
const patience = 30_000;

/** Among the loggers of an answer, this name stands for the session replay, at whatever level. */
const SESSION_REPLAY_SWITCH = 'enableSessionReplay';

type LogLevels = NonNullable<LoggingConfig['logLevels']>;

/**
 * Sends the app's logs to its makers, where the build names a service for them. That service also decides how much
 * each phone, driver and fleet logs.
 */
@Injectable({ providedIn: 'root' })
export class DeviceConfigService {
  private readonly logging = inject(LoggingService);
  private readonly logger = this.logging.getLogger('DeviceConfigService');
  private readonly http = inject(HttpClient);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly device = inject(DeviceDetailsService);
  private readonly survey = inject(NpsSurveyService);
  private readonly surveyModal = injectLazy(() =>
    import('../survey/nps-survey-modal.service').then((m) => m.NpsSurveyModalService),
  );

  private readonly hasConfig = new BehaviorSubject(false);
  /** True from the first answer on. */
  readonly loggingConfigRecieved: ObservableValue<boolean> = this.hasConfig;

  /** The moments whose record of the app's start is written. */
  private readonly startRecords = new Set<string>();

  async onReady(): Promise<void> {
    const { loggingApi, loggingApiSecret } = Environment;
    if (!loggingApi) {
      return;
    }
    const [deviceId, { model, os }, appVersion] = await Promise.all([
      this.device.deviceID,
      this.device.deviceDetails,
      this.device.appVersionNumber,
    ]);
    const readExtras = () => ({ deviceId, ...this.readState(), appVersion, model, os });
    this.logging.addAppender(new TolvexLogApiAppender(`${loggingApi}/log`, loggingApiSecret, readExtras));
    this.followConfig(`${loggingApi}/find`, deviceId);
  }

  private readState(): Omit<LogExtras, 'deviceId' | 'appVersion' | 'model' | 'os'> {
    const session = this.appState.session.value;
    return {
      driverUserId: this.deviceStore.user.value?.id ?? null,
      fleetId: session?.fleet?.fleetID ?? null,
      fleetName: session?.fleet?.fleetName ?? null,
      driverStatus: DriverStatusCodec.encode(this.appState.driverStatus.value),
      jobId: this.deviceStore.activeJob.value?.id ?? null,
      taxiId: session?.taxiNo ?? null,
    };
  }

  /** Asks anew for each driver and fleet. */
  private followConfig(url: string, deviceId: string): void {
    const driverUserId = this.deviceStore.user.pipe(
      map((user) => (user?.id ? String(user.id) : null)),
      distinctUntilChanged(),
    );
    const fleetId = this.appState.session.pipe(
      map((session) => session?.fleet?.fleetSystemID ?? null),
      distinctUntilChanged(),
    );
    combineLatest({ driverUserId, fleetId })
      .pipe(switchMap((who) => this.askForLevels(url, { deviceId, ...who })))
      .subscribe((logLevels) => this.apply(logLevels));
  }

  /** Without an answer the levels stay as they are, until the next driver or fleet. */
  private askForLevels(url: string, who: object): Observable<LogLevels> {
    return this.http.post<LoggingConfig | null>(url, who).pipe(
      timeout(patience),
      map((config) => config?.logLevels ?? []),
      catchError(() => EMPTY),
    );
  }

  private apply(logLevels: LogLevels): void {
    this.logging.configure({ logLevels });
    if (logLevels.some(({ loggerName }) => loggerName === SESSION_REPLAY_SWITCH)) {
      void this.offerSurvey();
    }
    this.hasConfig.next(true);
    this.recordStart();
  }

  private async offerSurvey(): Promise<void> {
    if (await this.survey.shouldShowSurveyForm()) {
      await (await this.surveyModal()).present();
    }
  }

  /** One record of when the app was started for each driver's log, and one for the time before there is a driver. */
  private recordStart(): void {
    const start = this.appState.session.value?.appStartTimeStamp;
    const moment = this.appState.isLoggedOn.value ? 'after login' : 'after app launch';
    if (start && !this.startRecords.has(moment)) {
      this.startRecords.add(moment);
      this.logger.info('AppStart', `App Started at: ${start.toUTCString()} (sent ${moment})`);
    }
  }
}
