/** The scheme that the fleet's tickets are issued by; the demo build of the app has the same. */
const start = new Date(2000, 0, 1);
const weights = [7, 3, 1, 9, 5, 8, 2, 6, 4, 7, 9, 1, 3, 8, 5, 2, 7, 4, 6, 9];

/** Prints a ticket: a serial number with two digits that depend on the hour, so that no ticket is good for long. */
export function issueTicket(serial: string, time = Date.now()): string {
  const hour = Math.floor((time - start.getTime()) / 3_600_000);
  let sum = 0;
  [...`${hour}`.padStart(6, '0'), ...serial].forEach((digit, place) => {
    sum += Number(digit) * Number(weights[place % weights.length]);
  });
  return serial + `${sum % 100}`.padStart(2, '0');
}
