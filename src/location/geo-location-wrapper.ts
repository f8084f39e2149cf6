import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  BehaviorSubject,
  distinctUntilChanged,
  filter,
  ignoreElements,
  map,
  merge,
  NEVER,
  Observable,
  ReplaySubject,
  share,
  startWith,
  switchMap,
  tap,
  throwError,
  timer,
} from 'rxjs';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { Environment } from '../app/state/environment';
import { LoggingService } from '../logging/logging.service';
import { DeviceLocation } from '../platform/device-location';
import { Platform } from '../platform/platform';
import { firstValue, timeoutFirst } from '../ui/streams';
import { BackgroundLocationWrapperService } from './background-location-wrapper.service';
import { LocationWatchService } from './location-watch.service';
import { LocationFilter } from './model/location-filter';
import { LocationFix, PositionWatchMode } from './model/location-fix';
import { toLocation } from './model/to-location';

/** How long the phone goes on watching after the last listener has left; in milliseconds. */
const watchLinger = 30_000;
/** While nobody listened, the driver may have gone to work; in milliseconds. */
const longestRest = 60_000;
/** How long a caller without a time-out waits for a first position; in milliseconds. */
const shortWait = 500;

/** Which positions a caller wants. */
export enum LocationEventFilter {
  /** Straight from the device. */
  RAW,
  /** Every position that the app's source publishes. */
  ANY_EVENT,
  /** Only the positions that passed the sanity filter. */
  VALID_ONLY,
}

/** The app's one source of positions. The phone watches its position only while somebody wants to know it. */
@Injectable({ providedIn: 'root' })
export class GeoLocationWrapper {
  private readonly logger = inject(LoggingService).getLogger('GeoLocationWrapper');
  private readonly clock = inject(SteadyClock);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly platform = inject(Platform);
  private readonly device = inject(DeviceLocation);
  private readonly background = inject(BackgroundLocationWrapperService);
  private readonly watch = inject(LocationWatchService);
  private readonly alerts = inject(ErrorAlertController);
  private readonly translate = inject(TranslateService);

  private readonly sanityFilter = new LocationFilter(this.logger);
  private readonly allLocationEvents = new BehaviorSubject<LocationFix | null>(null);
  private readonly validLocationEvents = new BehaviorSubject<LocationFix | null>(null);
  private readonly started = new ReplaySubject<void>(1);

  /** Failures from now on, of the watch and of single positions. */
  readonly errors = this.watch.errors;
  /** Whether the device delivers mock positions, reported with each check. */
  readonly isDeviceReportingMockLocationsObservable =
    this.background.isDeviceReportingMockLocationsObservable;

  /** The phone's positions, and none while they are mocked. */
  private readonly honestFixes = this.isDeviceReportingMockLocationsObservable.pipe(
    startWith(null),
    map(() => this.isMocked),
    distinctUntilChanged(),
    switchMap((isMocked) => {
      if (isMocked) {
        this.forgetPosition();
        const title: unknown = this.translate.instant('error.mockGPSDetected');
        void this.alerts.showToast(ErrorCode.MOCK_LOCATION_DETECTED, title);
      }
      return isMocked ? NEVER : this.watch.fixes;
    }),
  );

  /** Keeps the phone watching, without a value of its own. */
  private readonly sharedWatch = this.started.pipe(
    tap(() => this.refresh()),
    switchMap(() => this.honestFixes),
    tap((fix) => this.publish(fix)),
    share({ resetOnRefCountZero: () => timer(watchLinger) }),
    ignoreElements(),
  );

  onReady(): void {
    void this.start();
  }

  /** Starts with the latest position, or null before the first one. */
  watchPosition(
    events = LocationEventFilter.ANY_EVENT,
    { maximumAge, timeout }: PositionOptions = {},
  ): Observable<LocationFix | null> {
    const fixes = events === LocationEventFilter.RAW ? this.honestFixes : this.sharedFixes(events);
    if (timeout === undefined) {
      return maximumAge === undefined ? fixes : throwError(() => new Error('MaximumAgeWithoutTimeout'));
    }
    return fixes.pipe(
      filter((fix) => fix !== null && (maximumAge === undefined || fix.date > Date.now() - maximumAge)),
      timeoutFirst(timeout),
    );
  }

  /** Gives null when there is none; with a time-out it fails when none comes in time. */
  async getCurrentPosition(
    events = LocationEventFilter.ANY_EVENT,
    options: PositionOptions = {},
  ): Promise<LocationFix | null> {
    if (this.isMocked) {
      return null;
    }
    if (events === LocationEventFilter.RAW) {
      return this.askDevice(options);
    }
    if (options.timeout !== undefined) {
      return firstValue(this.watchPosition(events, options));
    }
    return firstValue(this.watchPosition(events, { ...options, timeout: shortWait })).catch(() => null);
  }

  isGPSHealthy(): boolean {
    return this.sanityFilter.isHealthy && !this.isMocked;
  }

  isMockGPSEnabled(timeoutMs?: number): Promise<boolean> {
    return this.background.isMockGPSEnabled(timeoutMs);
  }

  private get isMocked(): boolean {
    return this.background.isDeviceReportingMockLocations && !Environment.enableMockGPS;
  }

  private async start(): Promise<void> {
    await this.platform.ready();
    if (this.platform.isAndroid) {
      // The driver first hears what the position is for.
      await firstValue(this.deviceStore.hasShownBGLocPopup.pipe(filter(Boolean)));
    }
    await this.takeFirstFix();
    this.started.next();
  }

  /** A shift must not begin, nor a queue be chosen, where the phone was when it last looked. */
  private refresh(): void {
    const last = this.validLocationEvents.value;
    if (last && Math.abs(Date.now() - last.date) > longestRest) {
      this.validLocationEvents.next(null);
      void this.takeFirstFix();
    }
  }

  /** Something to go by, until the filter has seen enough to trust the phone. */
  private async takeFirstFix(): Promise<void> {
    const fix = await this.readDevice({ enableHighAccuracy: true, timeout: 5000, maximumAge: longestRest });
    if (fix) {
      this.publish(fix);
      if (!this.validLocationEvents.value) {
        this.validLocationEvents.next(fix);
      }
    }
  }

  private sharedFixes(events: LocationEventFilter): Observable<LocationFix | null> {
    const fixes =
      events === LocationEventFilter.VALID_ONLY ? this.validLocationEvents : this.allLocationEvents;
    // The watch goes first: whoever takes only the value at hand lets it run on for the next one who asks.
    return merge(this.sharedWatch, fixes);
  }

  private async askDevice(options: PositionOptions): Promise<LocationFix | null> {
    const read = await this.readDevice(options);
    const fix = read && { ...read, provider: PositionWatchMode.FG_GET, opts: options };
    if (fix) {
      this.publish(fix);
    }
    return fix;
  }

  private async readDevice(options: PositionOptions): Promise<LocationFix | null> {
    try {
      const fix = toLocation(await this.device.getCurrentPosition(options), this.logger);
      // The phone may have been found out meanwhile.
      return this.isMocked ? null : fix;
    } catch (error) {
      this.watch.report(error);
      return null;
    }
  }

  private publish(fix: LocationFix | null): void {
    this.logger.debug('publish', fix ?? 'Location is invalid/null');
    if (fix?.measuredAt !== undefined) {
      this.clock.bearOut(fix.measuredAt);
    }
    this.allLocationEvents.next(fix);
    const settings = this.appState.driverConfig.value;
    if (fix && this.sanityFilter.accept(fix, this.validLocationEvents.value, settings)) {
      this.validLocationEvents.next(fix);
    }
  }

  /** What was true before the phone began to lie says nothing about where it is now. */
  private forgetPosition(): void {
    this.allLocationEvents.next(null);
    this.validLocationEvents.next(null);
  }
}
