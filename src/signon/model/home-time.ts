const minute = 60_000;

/** A time of day, today. By the clock, also on the days on which it is changed. */
export function timeToday(minutesAfterMidnight: number): Date {
  const time = new Date();
  time.setHours(0, minutesAfterMidnight, 0, 0);
  return time;
}

/** When the clock shows this time next: one that has passed means tomorrow. */
export function nextTime(time: Date): Date {
  if (minutesUntil(time) >= 0) {
    return time;
  }
  const tomorrow = new Date(time);
  tomorrow.setDate(time.getDate() + 1);
  return tomorrow;
}

/** Whole ones. */
export function minutesUntil(time: Date): number {
  return Math.trunc((time.getTime() - Date.now()) / minute);
}
