/** When the sun last rose, and how long it stays up then, in milliseconds. */
export type Daylight = readonly [sunrise: number, length: number];

const day = 86_400_000;
const storageKey = 'DAYLIGHT';

/** Right to a few minutes also for weeks after. */
export function isDay([sunrise, length]: Daylight): boolean {
  const sinceSunrise = (Date.now() - sunrise) % day;
  return sinceSunrise > 0 && sinceSunrise < length;
}

/** Where the phone last was; null before it was anywhere. */
export function lastDaylight(): Daylight | null {
  return JSON.parse(localStorage.getItem(storageKey) ?? 'null') as Daylight | null;
}

export function keepDaylight(daylight: Daylight): void {
  localStorage.setItem(storageKey, JSON.stringify(daylight));
}
