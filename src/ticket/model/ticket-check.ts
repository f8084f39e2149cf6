/** How the issuer of the tickets works out their check digits. */
export interface TicketScheme {
  /** A date and time of day in the phone's own time zone, from which the issuer counts the hours. */
  readonly epoch: string;
  readonly weights: readonly number[];
}

const hour = 3_600_000;

/** Whether the ticket was made at most so many hours ago, or for the next hour. */
export function isValidTicketNum(
  ticketNum: string,
  now: number,
  hoursBack: number,
  scheme: TicketScheme,
): boolean {
  const body = ticketNum.slice(0, -2);
  const hours = Array.from({ length: hoursBack + 2 }, (_, index) => now + (1 - index) * hour);
  return body !== '' && hours.some((time) => makeTicket(body, time, scheme) === ticketNum);
}

/** The number with its two check digits, which depend on the hour. */
function makeTicket(body: string, time: number, { epoch, weights }: TicketScheme): string {
  const hours = Math.trunc(Math.abs(time - new Date(epoch).getTime()) / hour);
  const digits = `${String(hours).padStart(6, '0')}${body}`;
  const sum = Array.from(digits, Number).reduce(
    (total, digit, place) => total + digit * weights[place % weights.length],
    0,
  );
  return `${digits}${String(sum).slice(-2).padStart(2, '0')}`.slice(6);
}
