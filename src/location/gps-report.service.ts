import { inject, Injectable } from '@angular/core';
import { getPreciseDistance } from 'geolib';
import {
  asapScheduler,
  combineLatest,
  defer,
  distinctUntilChanged,
  EMPTY,
  filter,
  ignoreElements,
  map,
  merge,
  Observable,
  observeOn,
  repeat,
  startWith,
  switchMap,
  take,
  tap,
} from 'rxjs';

import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { isOnJob } from '../app/state/driver-state';
import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { DriverStatusCodec } from '../dispatch/messages/driver-status-codec';
import { microdegrees } from '../dispatch/messages/microdegrees';
import { AnyMsg } from '../dispatch/messages/msg';
import { readEach } from '../dispatch/messages/read-each';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { NativeTimer } from '../platform/native-timer';
import { HubTrackService } from './hub-track.service';
import { LocationEventFilter, LocationProvider } from './location-provider';
import { GpsReportParams, toGpsParams, toTrackingParams } from './model/gps-report-params';
import { isBeforeSetback, LocationFix } from './model/location-fix';

/** Between two questions to the phone where the server names no period; in milliseconds. */
const defaultForcedPeriod = 10_000;
/** A phone that has told its position a shorter time ago, in milliseconds, will do so again without a question. */
const silence = 2_000;
/** Miles per hour. */
const excessiveSpeed = 150;
const kmPerMile = 1.609344;

/** While the driver is signed on, tells the servers where: as often as the fleet asks for it, and no more. */
@Injectable({ providedIn: 'root' })
export class GpsReportService {
  private readonly logger = inject(LoggingService).getLogger('GpsReportService');
  private readonly appState = inject(AppStateService);
  private readonly appBackground = inject(AppBackgroundCoreService);
  private readonly status = inject(DriverStatusProviderService);
  private readonly websocket = inject(WebsocketService);
  private readonly location = inject(LocationProvider);
  private readonly hubTrack = inject(HubTrackService);
  private readonly timer = inject(NativeTimer);
  private readonly clock = inject(SteadyClock);

  /** Whatever became of its report; it outlasts a sign-off. */
  private lastReported?: LocationFix;
  /** When a position was last reported, and when one last came; by the steady clock. */
  private reportedAt = -Infinity;
  private seenAt = -Infinity;

  /**
   * The control centre's wish goes first, then that of the job at hand, then the fleet's setting. They outlast a sign-off,
   * and even a logout, but hold for one driver in one fleet.
   */
  private readonly params = this.appState.session.pipe(
    map(() => this.appState.driverAndFleet),
    filter((owner) => owner !== null),
    distinctUntilChanged((last, next) => String(last) === String(next)),
    switchMap(() =>
      combineLatest([
        this.latest([WsMsg.TrackingParams.ID], toTrackingParams),
        this.latest([WsMsg.Job.ID, WsMsg.JobUpdate.ID], toGpsParams),
        this.latest([WsMsg.Config.ID], toGpsParams),
        this.appState.driverStatus,
      ]),
    ),
    map(([tracking, job, config, status]) => tracking ?? (isOnJob(status) ? job : null) ?? config),
    distinctUntilChanged(
      (last, next) =>
        last?.gpsUpdateFrequency === next?.gpsUpdateFrequency &&
        last?.gpsUpdateDistance === next?.gpsUpdateDistance,
    ),
  );

  onReady(): void {
    combineLatest([this.appState.isSignedOn, this.params])
      .pipe(
        // The message that asks for reports may also name the tracking server, of which the app hears after this.
        observeOn(asapScheduler),
        switchMap(([isSignedOn, params]) => (isSignedOn && params ? this.dueFixes(params) : EMPTY)),
      )
      .subscribe((fix) => {
        // The link has logged the failure, and the next report makes up for it.
        this.sendGPSUpdate(fix).catch(() => undefined);
        this.checkSpeed(fix);
        this.lastReported = fix;
        this.reportedAt = this.clock.now();
      });
  }

  /** Reports the given position or, without one, the current position if there is any. */
  async sendGPSUpdate(fix?: LocationFix): Promise<void> {
    const message = new WsMsg.GpsUpdate();
    message.qNo = this.status.currentQueueId;
    if (!fix) {
      await this.websocket.send(message);
      return;
    }
    const driverStatus = DriverStatusCodec.encode({
      ...this.status.driverStatus.value,
      inBackground: this.appBackground.inBackground.value ?? false,
    });
    if (this.hubTrack.isAvailable) {
      // It logs its failures itself, and the dispatch server doesn't wait for it.
      this.hubTrack.send({ ...fix, driverStatus }).catch(() => undefined);
    }
    Object.assign(message, {
      driverStatus,
      gpsAcc: fix.accuracy,
      gpsDir: fix.direction,
      gpsLat: microdegrees(fix.latitude),
      gpsLong: microdegrees(fix.longitude),
      gpsVel: (fix.velocity ?? 0) * 3.6,
    });
    await this.websocket.send(message, null);
  }

  /** What the last message of some kinds said, from now on. */
  private latest(
    ids: readonly string[],
    read: (message: AnyMsg) => GpsReportParams | null,
  ): Observable<GpsReportParams | null> {
    return this.websocket.message.pipe(
      filter(({ id }) => ids.includes(id)),
      readEach(read),
      startWith<GpsReportParams | null>(null),
    );
  }

  private dueFixes(params: GpsReportParams): Observable<LocationFix> {
    return merge(
      this.location.watchPosition(LocationEventFilter.VALID_ONLY),
      this.forcedFixes(
        params.gpsUpdateFrequency > 0 ? params.gpsUpdateFrequency * 1000 : defaultForcedPeriod,
      ),
    ).pipe(
      filter((fix) => fix !== null),
      tap((fix) => {
        this.seenAt = this.clock.now();
        if (this.lastReported && isBeforeSetback(this.lastReported, fix)) {
          this.lastReported = undefined;
        }
      }),
      filter((fix) => this.isDue(fix, params)),
    );
  }

  /**
   * A phone that stands still may report nothing, and is then asked once in each period, as soon as its answer can be
   * due. The answer takes the same way as every other position.
   */
  private forcedFixes(period: number): Observable<never> {
    let askedAt = this.clock.now();
    const dueAt = () => Math.max(Math.max(askedAt, this.reportedAt) + period, this.seenAt + silence);
    return defer(() => {
      const due = dueAt();
      return this.timer.createTimer(Math.max(due - this.clock.now(), 0), false).pipe(
        take(1),
        // A position that has come meanwhile puts it off.
        filter(() => dueAt() === due),
      );
    }).pipe(
      switchMap(() => this.askForPosition()),
      tap(() => (askedAt = this.clock.now())),
      ignoreElements(),
      repeat(),
    );
  }

  private async askForPosition(): Promise<void> {
    try {
      await this.location.getCurrentPosition(LocationEventFilter.RAW, { enableHighAccuracy: true });
    } catch (error) {
      this.logger.error('askForPosition', 'getCurrentPosition: RAW', error);
    }
  }

  private isDue(fix: LocationFix, { gpsUpdateDistance, gpsUpdateFrequency }: GpsReportParams): boolean {
    const last = this.lastReported;
    if (!last) {
      return true;
    }
    const distance = getPreciseDistance(last, fix);
    const elapsed = fix.date - last.date;
    if (distance >= gpsUpdateDistance || elapsed >= gpsUpdateFrequency * 1000) {
      return true;
    }
    const seconds = Math.trunc(elapsed / 1000);
    this.logger.debug('isDue', 'ignoring location, tracking is too close and too soon', distance, seconds);
    return false;
  }

  /** A speed that no vehicle has tells support of a phone that doesn't know where it is. */
  private checkSpeed(fix: LocationFix): void {
    const last = this.lastReported;
    if (!last) {
      return;
    }
    const miles = Number((getPreciseDistance(last, fix) / 1000 / kmPerMile).toFixed(2));
    const seconds = Math.max(1, Math.round((fix.date - last.date) / 1000));
    const speed = Math.round(miles / (seconds / 3600));
    if (speed >= excessiveSpeed) {
      this.logger.info(
        'checkSpeed',
        'Excessive speed detected',
        ...['prev: ', last, 'current: ', fix],
        ...['distance: ', miles, ' miles', 'time: ', seconds, ' seconds', 'speed: ', speed, ' mph'],
      );
    }
  }
}
