import { MapPoint, RouteLeg } from './route-leg';

/** Degrees: less than the width of a lane. */
const samePlace = 0.0000001;

/** One line along all legs. Where a leg begins at the end of the one before, the point counts once. */
export function joinedPath(legs: readonly RouteLeg[]): MapPoint[] {
  const line: MapPoint[] = [];
  for (const { path } of legs) {
    line.push(...(isSamePlace(line.at(-1), path.at(0)) ? path.slice(1) : path));
  }
  return line;
}

function isSamePlace(a: MapPoint | undefined, b: MapPoint | undefined): boolean {
  return (
    !!a &&
    !!b &&
    Math.abs(a.latitude - b.latitude) < samePlace &&
    Math.abs(a.longitude - b.longitude) < samePlace
  );
}
