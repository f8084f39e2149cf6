const isoTime =
  /^(\d{4})-?(\d\d)-?(\d\d)(?:[T ](\d\d):?(\d\d)(?::?(\d\d)(?:[.,](\d{1,3})\d*)?)?)?(Z|[+-]\d\d(?::?\d\d)?)?$/i;

/** The time that an ISO 8601 text stands for, in any of its forms; UTC when it names no zone. */
export function readIsoTime(text: string): Date | undefined {
  const [, year, month, day, hours = '00', minutes = '00', seconds = '00', fraction = '', zone = 'Z'] =
    isoTime.exec(text.trim()) ?? [];
  const [, sign = '+', zoneHours = '00', zoneMinutes = '00'] = /([+-])(\d\d):?(\d\d)?/.exec(zone) ?? [];
  const time = new Date(
    `${year}-${month}-${day}T${hours}:${minutes}:${seconds}.${fraction.padEnd(3, '0')}${sign}${zoneHours}:${zoneMinutes}`,
  );
  return isNaN(time.getTime()) ? undefined : time;
}
