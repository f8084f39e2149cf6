import { Injectable } from '@angular/core';
import {
  BehaviorSubject,
  filter,
  firstValueFrom,
  Observable,
  of,
  share,
  Subject,
  timeout,
  timer,
} from 'rxjs';

import { LocationEventFilter, LocationProvider } from './location-provider';
import { LocationFix, PositionError, PositionWatchMode } from './model/location-fix';

/** Positions as the browser gives them, without a filter. */
@Injectable({ providedIn: 'root' })
export class BrowserLocationProvider extends LocationProvider {
  private readonly failures = new Subject<PositionError>();

  override readonly errors = this.failures.asObservable();
  override readonly isDeviceReportingMockLocationsObservable = of(false);

  /** One watch for everybody, which outlives short gaps between its subscribers. */
  private readonly fixes = new Observable<LocationFix | null>((subscriber) => {
    const watch = navigator.geolocation.watchPosition(
      (position) => subscriber.next(toLocation(position)),
      (error) => this.failures.next(error),
      { enableHighAccuracy: true },
    );
    return () => navigator.geolocation.clearWatch(watch);
  }).pipe(
    share({
      connector: () => new BehaviorSubject<LocationFix | null>(null),
      resetOnRefCountZero: () => timer(30_000),
    }),
  );

  override watchPosition(): Observable<LocationFix | null> {
    return this.fixes;
  }

  override getCurrentPosition(
    _filter?: LocationEventFilter,
    options?: PositionOptions,
  ): Promise<LocationFix | null> {
    const fix = firstValueFrom(
      this.fixes.pipe(
        filter((latest) => latest !== null),
        timeout(options?.timeout ?? 500),
      ),
    );
    return options?.timeout ? fix : fix.catch(() => null);
  }

  override isGPSHealthy(): boolean {
    return true;
  }

  override isMockGPSEnabled(): Promise<boolean> {
    return Promise.resolve(false);
  }
}

function toLocation({ coords, timestamp }: GeolocationPosition): LocationFix {
  return {
    latitude: coords.latitude,
    longitude: coords.longitude,
    accuracy: coords.accuracy,
    direction: coords.heading ?? undefined,
    velocity: coords.speed ?? undefined,
    altitude: coords.altitude ?? undefined,
    date: timestamp,
    deliverDate: Date.now(),
    provider: PositionWatchMode.FG_WATCH,
  };
}
