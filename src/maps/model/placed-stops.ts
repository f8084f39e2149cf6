import type { JobStop } from '../../jobs/model/job-record';
import { isValidStopCoordinate } from '../../onjob/model/job-steps';
import { MapPoint } from './route-leg';

/** The stops of which the app knows where they are. */
export function placedStops(stops: readonly JobStop[]): (JobStop & MapPoint)[] {
  return stops.filter((stop): stop is JobStop & MapPoint => isValidStopCoordinate(stop));
}
