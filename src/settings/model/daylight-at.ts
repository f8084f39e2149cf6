import { getTimes } from 'suncalc';

import type { Daylight } from './daylight';

const day = 86_400_000;
const never: Daylight = [0, 0];

/**
 * The latest sunrise at a place with the sunset that follows it. Far from Greenwich the two may lie on different dates,
 * so the days around are looked at too. Where the sun does not rise or does not set, it counts as dark.
 */
export function daylightAt(latitude: number, longitude: number): Daylight {
  const now = Date.now();
  for (const date of [now + day, now, now - day]) {
    const { sunrise, sunset } = getTimes(new Date(date), latitude, longitude);
    if (sunrise && sunset && sunrise.getTime() <= now) {
      return [sunrise.getTime(), sunset.getTime() - sunrise.getTime()];
    }
  }
  return never;
}
