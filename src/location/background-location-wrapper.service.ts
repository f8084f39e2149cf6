import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  combineLatest,
  distinctUntilChanged,
  EMPTY,
  filter,
  first,
  map,
  Observable,
  repeat,
  skip,
  Subject,
  Subscription,
  switchMap,
  takeUntil,
  timer,
} from 'rxjs';

import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LoggingService } from '../logging/logging.service';
import { BackgroundLocation, BackgroundReport } from '../platform/background-location';
import { Platform } from '../platform/platform';
import { LocationFix, PositionError, PositionWatchMode } from './model/location-fix';
import { measuredTime, sanitizeFixDate } from './model/sanitize-fix-date';

const mockCheckTimeout = 6_000;
const mockCheckPause = 3_000;

type BackgroundPosition = Extract<BackgroundReport, { position: unknown }>['position'];

/**
 * Positions while another app is on the screen, for as long as the driver is signed on, and whether they are mocked:
 * only the phone's background service tells that.
 */
@Injectable({ providedIn: 'root' })
export class BackgroundLocationWrapperService {
  private readonly logger = inject(LoggingService).getLogger('BackgroundLocationWrapperService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly location = inject(BackgroundLocation);
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);

  private readonly reports = new Subject<LocationFix | PositionError>();
  private readonly mockReports = new Subject<boolean>();
  private isMocked = false;
  private nextCheck?: Subscription;

  /** Until it is known the app counts as being on the screen. */
  readonly isInBackground = inject(AppBackgroundCoreService).inBackground.pipe(
    map((inBackground) => inBackground === true),
    distinctUntilChanged(),
  );

  /** Each answer of the phone on whether its positions are mocked. */
  readonly isDeviceReportingMockLocationsObservable: Observable<boolean> = this.mockReports;

  constructor() {
    if (!this.platform.isDevice) {
      return;
    }
    this.appState.isSignedOn
      .pipe(switchMap((isSignedOn) => (isSignedOn ? this.followPhone() : EMPTY)))
      .subscribe((report) => this.take(report));
    // Before the driver has heard what the position is for, the phone must not be asked for it.
    this.deviceStore.hasShownBGLocPopup.pipe(first(Boolean)).subscribe(() => this.restartMockGPSChecker());
  }

  /** What the phone last said. */
  get isDeviceReportingMockLocations(): boolean {
    return this.isMocked;
  }

  /** Positions and failures from now on; there are none while the driver is signed off. */
  watchPosition(): Observable<LocationFix | PositionError> {
    return this.reports;
  }

  /** Asks the phone now. Without an answer in time it counts as honest. */
  async isMockGPSEnabled(timeoutMs = mockCheckTimeout): Promise<boolean> {
    if (!this.platform.isDevice) {
      return false;
    }
    this.nextCheck?.unsubscribe();
    try {
      const { simulated } = await this.location.getCurrentPosition(timeoutMs);
      this.reportMocking(simulated);
      return simulated;
    } catch (error) {
      this.logger.debug('isMockGPSEnabled', error);
      return false;
    } finally {
      this.restartMockGPSChecker();
    }
  }

  /** Asks again after a pause, and not while nobody works with the app: each question costs battery. */
  private restartMockGPSChecker(): void {
    this.nextCheck?.unsubscribe();
    const isInUse = combineLatest([this.appState.isSignedOn, this.isInBackground]).pipe(
      filter(([isSignedOn, isInBackground]) => isSignedOn || !isInBackground),
    );
    this.nextCheck = timer(mockCheckPause)
      .pipe(switchMap(() => isInUse.pipe(first())))
      .subscribe(() => void this.isMockGPSEnabled());
  }

  /**
   * Android starts its service for the time behind other apps only while it lets the app know the position. Where the
   * driver allows that later, the positions come by themselves, but not the service: the phone must be asked anew.
   */
  private followPhone(): Observable<BackgroundReport> {
    const mayBeAllowed = this.reports.pipe(
      filter((report) => 'code' in report && report.code === 'NOT_AUTHORIZED'),
      switchMap(() => this.isInBackground.pipe(skip(1))),
      filter((isInBackground) => !isInBackground),
    );
    return this.watchPhone().pipe(takeUntil(mayBeAllowed), repeat());
  }

  private watchPhone(): Observable<BackgroundReport> {
    return new Observable((subscriber) => {
      this.logger.info('followPhone', 'Background location started');
      subscriber.add(() => this.logger.info('followPhone', 'Background location stopped'));
      const notice = {
        title: this.translate.instant('backgroundMode.title') as string,
        text: this.translate.instant('backgroundMode.text') as string,
      };
      subscriber.add(this.location.watch(notice).subscribe(subscriber));
    });
  }

  private take(report: BackgroundReport): void {
    if ('position' in report) {
      this.reportMocking(report.position.simulated);
      this.reports.next(this.toFix(report.position));
    } else {
      const { code = -1, message = 'unreadable background location error' } = report.failure;
      this.logger.error('take', 'background location error', code, message);
      this.reports.next({ code, message });
    }
  }

  private reportMocking(isMocked: boolean): void {
    this.isMocked = isMocked;
    this.mockReports.next(isMocked);
  }

  private toFix({ latitude, longitude, accuracy, ...position }: BackgroundPosition): LocationFix {
    const now = Date.now();
    return {
      latitude,
      longitude,
      accuracy,
      direction: position.bearing ?? undefined,
      velocity: position.speed ?? undefined,
      altitude: position.altitude ?? undefined,
      date: sanitizeFixDate(position.time, now, this.logger, 'background'),
      deliverDate: now,
      measuredAt: measuredTime(position.time, now),
      provider: PositionWatchMode.BG_WATCH,
    };
  }
}
