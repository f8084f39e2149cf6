import { Injectable } from '@angular/core';
import { defer, EMPTY, merge, Observable, of, retry, take, timeout, toArray } from 'rxjs';

import type { ActiveJob } from '../jobs/model/active-job';
import { MapRouteServiceBase } from './map-route.service.base';
import { placedStops } from './model/placed-stops';
import { MapPoint, RouteLeg } from './model/route-leg';

const answerTimeout = 3000;
const repeats = 2;

@Injectable({ providedIn: 'root' })
export class MapRouteService extends MapRouteServiceBase {
  /** The road along the stops that are still ahead, leg by leg. Each subscriber has the server asked once more. */
  getRouteForJob(job: ActiveJob): Observable<RouteLeg[]> {
    const places = placesAhead(job);
    const legs = places.slice(1).map((end, index) => ({ jobId: job.id, start: places[index], end }));
    if (legs.length === 0) {
      return of([]);
    }
    const request = defer(() => {
      // One that cannot be sent goes out with the next attempt.
      legs.forEach((leg) => this.sendRouteRequest(leg).catch(() => undefined));
      return EMPTY;
    });
    return merge(this.routingMessage.pipe(take(legs.length), toArray()), request).pipe(
      timeout({ first: answerTimeout }),
      retry(repeats),
    );
  }
}

/** From the current stop to the end; on the way to the last stop, the leg that leads there. */
function placesAhead({ stops = [], currentDestinationIndex }: ActiveJob): MapPoint[] {
  const first = Math.max(0, Math.min(currentDestinationIndex, stops.length - 2));
  return placedStops(stops.slice(first));
}
