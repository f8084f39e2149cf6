import { QueueBase } from './queue-base';
import { QueueStats } from './queue-stats';
import { QueueAvailability } from './queue-status';

/** A queue with everything that is known of it now; the counts are absent until the server has sent them. */
export interface QueueListItem extends QueueBase, Partial<Omit<QueueStats, 'id'>> {
  /** The driver's position: 1 is the head of the queue, 0 or none means not on it. */
  readonly position?: number;
  /** A worse position has come in and is held back for a while. */
  readonly hasBeenDemoted?: boolean;
  readonly availability: QueueAvailability;
}
