import { toNumber } from '../../dispatch/messages/settings';

/** A queue's number as the server sent it, which may be a text. Compare ids with `isSameQueue` only. */
export type QueueId = number | string;

/** The number behind an id, to find a queue by; NaN, which is no queue, for none. */
export function queueNumber(id: QueueId | null | undefined): number {
  return id === '' ? NaN : toNumber(id ?? undefined);
}

export function isSameQueue(a: QueueId | null | undefined, b: QueueId | null | undefined): boolean {
  return queueNumber(a) === queueNumber(b);
}
