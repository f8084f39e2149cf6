import { WireValue } from '../../dispatch/messages/msg';
import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { toNumberOr0, toText } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';

/** A job of a queue that the driver may bid for. */
export interface BiddableJob {
  /** The job's number, which a bid gives back as it was sent. */
  readonly jobID: WireValue;
  readonly pickupAddress: string | undefined;
  readonly destAddress: string | undefined;
  /** Metres; 0 when it is not known. */
  readonly tripDistance: number;
}

export const BiddableJob = {
  init({ jobNo, pAddr, dAddr, tripDist }: WsMessage<'BidJobList'>): BiddableJob[] {
    return ParallelFields.align({ jobNo, pAddr, dAddr, tripDist }).map((row) => ({
      jobID: row.jobNo,
      pickupAddress: toText(row.pAddr),
      destAddress: toText(row.dAddr),
      tripDistance: toNumberOr0(row.tripDist),
    }));
  },
};
