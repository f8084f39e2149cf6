import { defer, EMPTY, Observable, repeat, timer } from 'rxjs';

import { LocationEventFilter, LocationProvider } from '../location/location-provider';

const pause = 1000;

/** Asks for one position after another until the source is healthy again, which learns from them. */
export function untilGpsHealthy(location: LocationProvider): Observable<unknown> {
  const ask = () =>
    location
      .getCurrentPosition(LocationEventFilter.RAW, { enableHighAccuracy: true, timeout: 5000 })
      .catch(() => null);
  return defer(() => (location.isGPSHealthy() ? EMPTY : ask())).pipe(
    repeat({ delay: () => (location.isGPSHealthy() ? EMPTY : timer(pause)) }),
  );
}
