const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const form = new RegExp(`^(\\d\\d):(\\d\\d) (${weekdays.join('|')}) (\\d\\d)/(\\d\\d)/(\\d{4})$`);

/** "23:59 Tue 31/12/2030", the driver portal's way to write a date, in the phone's time. Null for any other text. */
export function parseDocumentDate(text: string | null | undefined): Date | null {
  const [, hours, minutes, , day, month, year] = (form.exec(text ?? '') ?? []).map(Number);
  const date = new Date(year, month - 1, day, hours, minutes);
  return date.getMonth() === month - 1 && date.getDate() === day ? date : null;
}

export function formatDocumentDate(date: Date): string {
  const [day, month, hours, minutes] = [
    date.getDate(),
    date.getMonth() + 1,
    date.getHours(),
    date.getMinutes(),
  ].map(twoDigits);
  return `${hours}:${minutes} ${weekdays[date.getDay()]} ${day}/${month}/${date.getFullYear()}`;
}

/** "31-12-2030", or "31-12-2030 23:59", as the driver reads it in every language. */
export function displayDocumentDate(date: Date, withTime = false): string {
  const [, time, day, month, year] = /^(\S+) \w+ (\d+)\/(\d+)\/(\d+)$/.exec(formatDocumentDate(date)) ?? [];
  return `${day}-${month}-${year}${withTime ? ` ${time}` : ''}`;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
