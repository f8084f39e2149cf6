import type { Logger } from '../../logging/logging.service';

const year2000 = Date.UTC(2000, 0, 1);
/** How far a phone's clocks may lie apart; in milliseconds. */
const tolerance = 300_000;
const reportPeriod = 300_000;

/** A time that lies this near to the delivery, in milliseconds, is that of the phone's clock: measuring takes longer. */
const stampTime = 10;

/** When each problem was last reported as an error, and how often it came up since. */
const reports = new Map<string, { readonly time: number; suppressed: number }>();

/**
 * When a fix was taken, in epoch milliseconds. Some phones give no time, or seconds, or a time to come: then the time
 * at which the fix was delivered has to do.
 */
export function sanitizeFixDate(
  fixTime: unknown,
  deliveryTime: number,
  logger: Logger,
  source = 'unknown',
): number {
  const { date, problem } = repair(fixTime, deliveryTime);
  if (problem) {
    report(logger, source, problem, ['raw timestamp:', fixTime, 'delivery time:', deliveryTime]);
  }
  return date;
}

/** The time at which the phone has measured a fix, however wrong its clock is; undefined where only that gave the time. */
export function measuredTime(fixTime: unknown, deliveryTime: number): number | undefined {
  if (typeof fixTime !== 'number' || !fixTime) {
    return undefined;
  }
  const time = fixTime < year2000 ? fixTime * 1000 : fixTime;
  return Math.abs(time - deliveryTime) > stampTime ? time : undefined;
}

function repair(fixTime: unknown, deliveryTime: number): { date: number; problem?: string } {
  if (typeof fixTime !== 'number' || !fixTime) {
    return { date: deliveryTime, problem: 'timestamp missing, using delivery time' };
  }
  if (fixTime < year2000) {
    const date = fixTime * 1000;
    if (date < year2000 || date > deliveryTime + tolerance) {
      return { date: deliveryTime, problem: 'timestamp implausible, using delivery time' };
    }
    const problem = 'timestamp seconds-scaled, converted to ms';
    return date > deliveryTime
      ? { date: deliveryTime, problem: `${problem} and clamped to delivery time` }
      : { date, problem };
  }
  return fixTime > deliveryTime
    ? { date: deliveryTime, problem: 'timestamp in the future, clamping to delivery time' }
    : { date: fixTime };
}

/** Fixes come every second, and a phone that gets one time wrong gets them all wrong. */
function report(logger: Logger, source: string, problem: string, details: readonly unknown[]): void {
  const key = `${source}: ${problem}`;
  const last = reports.get(key);
  const now = Date.now();
  if (last && now - last.time < reportPeriod) {
    last.suppressed++;
    logger.debug('sanitizeFixDate', key, ...details);
    return;
  }
  reports.set(key, { time: now, suppressed: 0 });
  const suppressed = last ? ['suppressed since last report:', last.suppressed] : [];
  logger.error('sanitizeFixDate', key, ...details, ...suppressed);
}
