const minute = 60_000;

/** A time of day, today. By the clock, also on the days on which it is changed. */
export function timeToday(minutesAfterMidnight: number): Date {
  const time = new Date();
  time.setHours(0, minutesAfterMidnight, 0, 0);
  return time;
}

/** Whole minutes until the clock shows this time again: a time that has passed means tomorrow. */
export function minutesUntil(time: Date): number {
  const minutes = Math.trunc((time.getTime() - Date.now()) / minute);
  if (minutes >= 0) {
    return minutes;
  }
  const tomorrow = new Date(time);
  tomorrow.setDate(time.getDate() + 1);
  return Math.trunc((tomorrow.getTime() - Date.now()) / minute);
}
