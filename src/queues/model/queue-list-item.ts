import { HeldPosition } from './held-position';
import { QueueBase } from './queue-base';
import { QueueId, queueNumber } from './queue-id';
import { QueueStats } from './queue-stats';
import { QueueAvailability, QueueStatus } from './queue-status';

/** A queue with everything that is known of it now; the counts are absent until the server has sent them. */
export interface QueueListItem extends QueueBase, Partial<Omit<QueueStats, 'id'>> {
  /** The driver's position: 1 is the head of the queue, 0 or none means not on it. */
  readonly position?: number;
  /** A worse position has come in and is held back for a while. */
  readonly hasBeenDemoted?: boolean;
  readonly availability: QueueAvailability;
}

/** What the list is made of: the queues in their order, and what the server last said of them. */
export interface QueueListParts {
  /** Null while signed off. */
  readonly queues: readonly QueueBase[] | null;
  readonly positions: readonly HeldPosition[];
  readonly stats: readonly QueueStats[];
  readonly statuses: readonly QueueStatus[];
}

export const QueueListItem = {
  merge({ queues, positions, stats, statuses }: QueueListParts): readonly QueueListItem[] | null {
    const [positionOn, statsOf, statusOf] = [byNumber(positions), byNumber(stats), byNumber(statuses)];
    return (
      queues?.map((queue) => {
        const item = { ...positionOn(queue), ...statsOf(queue), ...queue };
        const availability = statusOf(queue)?.availability ?? QueueAvailability.UNKNOWN;
        return { ...item, availability: isBookedOn(item) ? QueueAvailability.BOOKED_ON : availability };
      }) ?? null
    );
  },

  /** The queue that the driver holds a position on. */
  current(list: readonly QueueListItem[] | null): QueueListItem | null {
    return list?.find(isBookedOn) ?? null;
  },
};

function isBookedOn({ position = 0 }: { readonly position?: number }): boolean {
  return position > 0;
}

function byNumber<T extends { readonly id: QueueId }>(
  records: readonly T[],
): (queue: QueueBase) => T | undefined {
  const found = new Map(records.map((record) => [queueNumber(record.id), record]));
  return ({ id }) => found.get(queueNumber(id));
}
