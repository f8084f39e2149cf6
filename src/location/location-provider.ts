import { Observable } from 'rxjs';

import { LocationFix, PositionError } from './model/location-fix';

/** Which positions a caller wants. */
export enum LocationEventFilter {
  /** Straight from the device. */
  RAW,
  /** Every position that the app's source publishes. */
  ANY_EVENT,
  /** Only the positions that passed the sanity filter. */
  VALID_ONLY,
}

/** The app's one source of positions. */
export abstract class LocationProvider {
  /** Failures from now on, of the watch and of single positions. */
  abstract readonly errors: Observable<PositionError>;
  /** Whether the device delivers mock positions, reported with each check. */
  abstract readonly isDeviceReportingMockLocationsObservable: Observable<boolean>;

  /** Starts with the latest position, or null before the first one. */
  abstract watchPosition(
    filter?: LocationEventFilter,
    options?: PositionOptions,
  ): Observable<LocationFix | null>;

  /** Gives null when there is none; with a time-out it fails when none comes in time. */
  abstract getCurrentPosition(
    filter?: LocationEventFilter,
    options?: PositionOptions,
  ): Promise<LocationFix | null>;

  abstract isGPSHealthy(): boolean;

  abstract isMockGPSEnabled(timeoutMs?: number): Promise<boolean>;
}
