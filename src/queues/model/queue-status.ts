import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { WsMessage } from '../../dispatch/messages/ws-msg';

/** What the driver may do on a queue. */
export enum QueueAvailability {
  UNKNOWN = 0,
  BOOKED_ON = 1,
  /** Bidding too. */
  CAN_BOOK_ON = 2,
  CAN_BID = 3,
  INFORMATION_ONLY = 4,
}

export interface QueueStatus {
  readonly id: number;
  readonly availability: QueueAvailability;
}

export const QueueStatus = {
  /** A queue number below 0 says that there is no status for any queue. */
  init({ qNo, qStatus }: WsMessage<'QStatus'>): QueueStatus[] {
    const statuses = ParallelFields.align({
      id: ParallelFields.forceNumeric(qNo),
      bits: ParallelFields.forceNumeric(qStatus),
    }).map(({ id = NaN, bits = 0 }) => ({ id, availability: QueueStatus.decode(bits) }));
    return statuses.some(({ id }) => id < 0) ? [] : statuses;
  },

  decode(bits: number): QueueAvailability {
    return bits & 1
      ? QueueAvailability.CAN_BOOK_ON
      : bits & 2
        ? QueueAvailability.CAN_BID
        : QueueAvailability.UNKNOWN;
  },
};
