import dayjs from 'dayjs';

import type { WireValue } from '../../dispatch/messages/msg';
import { toNumberOr0, toText } from '../../dispatch/messages/settings';

/** Amounts are in pence. */
export interface EarningsTarget {
  readonly targetDate: Date;
  readonly targetAmount: number;
  readonly earnings: number;
}

/** Null for a target that was cleared: the fleet may go on to tell it with an amount of 0. */
export function readEarningsTarget(reply: unknown): EarningsTarget | null {
  const fields = (reply ?? {}) as Readonly<Record<string, WireValue>>;
  const date = dayjs(toText(fields['targetDate']) || null);
  const targetAmount = toNumberOr0(fields['targetAmount']);
  return date.isValid() && targetAmount > 0
    ? { targetDate: date.toDate(), targetAmount, earnings: toNumberOr0(fields['earnings']) }
    : null;
}

/** In whole seconds; 0 or less when its time is over. */
export function targetTimeLeft({ targetDate }: EarningsTarget, now = Date.now()): number {
  return Math.floor(targetDate.getTime() / 1000) - Math.floor(now / 1000);
}
