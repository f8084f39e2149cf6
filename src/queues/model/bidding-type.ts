import { QueueConfig } from './queue-config';
import { QueueListItem } from './queue-list-item';
import { QueueAvailability } from './queue-status';

/** How the driver may bid on a queue now. */
export enum BiddingType {
  NONE = 0,
  /** For one of its jobs, from a list. */
  BID_LIST_REQ = 1,
  /** For whatever job comes next. */
  BID_ON_Q = 2,
}

export function biddingType(
  { availability, biddableJobs = 0 }: QueueListItem,
  config: QueueConfig | undefined,
): BiddingType {
  const isOpen = availability === QueueAvailability.CAN_BOOK_ON || availability === QueueAvailability.CAN_BID;
  if (!config?.manualBiddingAllowed || !isOpen || !(biddableJobs > 0)) {
    return BiddingType.NONE;
  }
  return config.manualBidListRequestAllowed ? BiddingType.BID_LIST_REQ : BiddingType.BID_ON_Q;
}
