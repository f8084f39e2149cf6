import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { toNumber } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';

/** How much the server works out about a way. */
export enum RouteDetailLevel {
  DISTANCE_ONLY = 0,
  DISTANCE_AND_DURATION = 1,
  DISTANCE_AND_DURATION_REAL_TIME = 2,
  NO_ROUTE = 3,
  ROUTE = 4,
  ROUTE_REAL_TIME = 5,
  VERTICES = 6,
  INTERPOLATION = 7,
}

export enum RoutingMethod {
  QUICKEST = 'Q',
  SHORTEST = 'S',
}

/** In degrees. */
export interface MapPoint {
  readonly latitude: number;
  readonly longitude: number;
}

/** The road from one stop to the next. */
export interface RouteLeg {
  /** In the server's own units, as the duration. */
  readonly distance: number;
  readonly duration: number;
  readonly path: readonly MapPoint[];
}

export const RouteLeg = {
  init({ tripDist, tripDuration, gpsLat, gpsLong }: WsMessage<'RoutingResponse'>): RouteLeg {
    return {
      distance: toNumber(tripDist),
      duration: toNumber(tripDuration),
      path: ParallelFields.align({ gpsLat, gpsLong }).map((point) => ({
        latitude: toNumber(point.gpsLat) / 1_000_000,
        longitude: toNumber(point.gpsLong) / 1_000_000,
      })),
    };
  },
};
