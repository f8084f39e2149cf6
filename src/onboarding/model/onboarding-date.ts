/**
 * The day of a date that the administration has, for a date field. One in UTC stands for a moment, whose day is the
 * phone's; any other names its day itself.
 */
export function dayOf(text: string | undefined): string {
  if (!text || isNaN(Date.parse(text))) {
    return '';
  }
  return /\dZ$/i.test(text) ? localDay(new Date(text)) : text.slice(0, 10);
}

/** For a time field; empty without a time. */
export function timeOf(text: string | undefined): string {
  return text && !isNaN(Date.parse(text)) ? new Date(text).toISOString() : '';
}

/** In the phone's time. `time` is a moment of any day; without one it is the given time of day. */
export function momentOf(day: string, time: string, otherwise: string): Date | null {
  if (!day) {
    return null;
  }
  const moment = new Date(`${day}T${otherwise}`);
  if (time) {
    const timeOfDay = new Date(time);
    moment.setHours(timeOfDay.getHours(), timeOfDay.getMinutes());
  }
  return moment;
}

function localDay(date: Date): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}
