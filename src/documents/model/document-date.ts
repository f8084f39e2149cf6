const form = /^(\d\d):(\d\d) (?:Sun|Mon|Tue|Wed|Thu|Fri|Sat) (\d\d)\/(\d\d)\/(\d{4})$/;

/** "23:59 Tue 31/12/2030", the driver portal's way to write a date, in the phone's time. Null for any other text. */
export function parseDocumentDate(text: string | null | undefined): Date | null {
  const [, hours, minutes, day, month, year] = (form.exec(text ?? '') ?? []).map(Number);
  const date = new Date(year, month - 1, day, hours, minutes);
  return date.getMonth() === month - 1 && date.getDate() === day ? date : null;
}

/** "31-12-2030", or "31-12-2030 23:59", as the driver reads it in every language. */
export function displayDocumentDate(date: Date, withTime = false): string {
  const day = [date.getDate(), date.getMonth() + 1, date.getFullYear()].map(twoDigits).join('-');
  const time = [date.getHours(), date.getMinutes()].map(twoDigits).join(':');
  return withTime ? `${day} ${time}` : day;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
