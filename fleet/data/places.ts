/** In degrees. */
export interface Position {
  readonly latitude: number;
  readonly longitude: number;
}

/** A place in the demo town, which lies where the queues of `queues.ts` are. */
export interface Place extends Position {
  readonly address: string;
  readonly postcode: string;
  readonly queue: number;
}

const place = (
  queue: number,
  address: string,
  postcode: string,
  latitude: number,
  longitude: number,
): Place => ({ address, postcode, latitude, longitude, queue });

export const places: readonly Place[] = [
  place(4, '1 High Street', 'AB1 2CD', 51.5, -0.12),
  place(4, 'Market Hall, Queen Square', 'AB1 3EA', 51.5022, -0.1187),
  place(4, 'The Old Mill Hotel, 24 Bridge Road', 'AB1 5GH', 51.4978, -0.1244),
  place(5, 'Station Road', 'AB2 3EF', 51.51, -0.13),
  place(5, 'Central Station, Platform Entrance', 'AB2 1AA', 51.5112, -0.1286),
  place(5, '78 Railway Terrace', 'AB2 7PL', 51.5138, -0.1342),
  place(6, 'Northbridge Hospital, Main Entrance', 'AB3 8NH', 51.5221, -0.1103),
  place(6, '5 Orchard Close', 'AB3 4TR', 51.5187, -0.1061),
  place(7, 'Harbour Point, Quay Street', 'AB4 9QS', 51.4889, -0.0952),
  place(7, '12 Lighthouse Lane', 'AB4 2LL', 51.4861, -0.0908),
  place(8, 'Airport, Terminal 1', 'AB9 1AP', 51.4706, -0.2011),
  place(8, 'Airport, Long Stay Car Park', 'AB9 4LS', 51.4674, -0.2093),
];

/** Where a passenger gets in and out. */
export interface Trip {
  readonly pickup: Place;
  readonly destination: Place;
}

/** A plausible trip that starts at a queue; one number after the other gives another. */
export function tripFrom(queue: number, number: number): Trip {
  const starts = places.filter((place) => place.queue === queue);
  const ends = places.filter((place) => place.queue !== queue);
  return { pickup: starts[number % starts.length], destination: ends[(number * 7) % ends.length] };
}

/** Coordinates travel as whole millionths of a degree. */
export const micro = (degrees: number): number => Math.round(degrees * 1_000_000);

/** What a road between two places may measure: a third more than the straight line. */
export function roadMetres(from: Position, to: Position): number {
  const north = (to.latitude - from.latitude) * 111_195;
  const east = (to.longitude - from.longitude) * 111_195 * Math.cos((from.latitude * Math.PI) / 180);
  return Math.round(Math.hypot(north, east) * 1.33);
}
