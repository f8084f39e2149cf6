import type { QueueBase } from '../../queues/model/queue-base';
import { isSameQueue } from '../../queues/model/queue-id';
import { JobStop } from './job-record';

/** The stops with the fleet's record of each queue in place of its number. A queue that the fleet does not have is none. */
export function withFleetQueues(
  stops: readonly JobStop[],
  queues: readonly QueueBase[] | undefined,
): JobStop[] {
  return stops.map((stop) => ({
    ...stop,
    queue: stop.queue && queues?.find(({ id }) => isSameQueue(id, stop.queue?.id)),
  }));
}
