import { readFile } from 'node:fs/promises';
import type { Position } from '../data/places.ts';
import { queueSeeds } from '../data/queues.ts';

/** Streets run north or east, at uneven distances. In degrees, from one end of the town to the other. */
function streets(from: number, to: number, distance: number): number[] {
  const count = Math.round((to - from) / distance);
  return Array.from(
    { length: count },
    (_, index) => from + (index + 0.25 * Math.sin(index * 2.3)) * distance,
  );
}

const town = {
  /** The latitudes of the streets that run east. */
  eastward: streets(51.4, 51.6, 0.0056),
  /** The longitudes of those that run north. */
  northward: streets(-0.42, 0.12, 0.0092),
  river: [
    [51.4, -0.156],
    [51.466, -0.149],
    [51.482, -0.128],
    [51.4845, -0.104],
    [51.493, -0.083],
    [51.499, 0.12],
  ],
  /** South, west, north and east of each. */
  parks: [
    [51.5035, -0.1465, 51.509, -0.1365],
    [51.5145, -0.125, 51.5195, -0.1155],
    [51.4895, -0.1365, 51.495, -0.128],
    [51.4725, -0.183, 51.4785, -0.164],
  ],
  districts: queueSeeds.map(({ name, latitude, longitude }) => [name, latitude, longitude]),
};

/** The way from door to door: to the next street, along that to the one that leads to the destination, and up there. */
export function wayThroughTown(from: Position, to: Position): Position[] {
  const latitude = nearest(town.eastward, from.latitude);
  const longitude = nearest(town.northward, to.longitude);
  return [
    from,
    { latitude, longitude: from.longitude },
    { latitude, longitude },
    { latitude: to.latitude, longitude },
    to,
  ];
}

/** Out in the country there are no streets, and the way is straight. */
function nearest(lines: readonly number[], value: number): number {
  const line = lines.toSorted((one, other) => Math.abs(one - value) - Math.abs(other - value))[0] ?? value;
  return Math.abs(line - value) < 0.01 ? line : value;
}

/** A map page as fleets embed one into the app, which tells it by window messages what to show. */
export async function mapPage(): Promise<string> {
  const page = await readFile(new URL('page.html', import.meta.url), 'utf8');
  return page.replace('"the town"', () => JSON.stringify(town));
}
