/*
 * Reads the parallel fields of a QList message into one record for each row. The numeric fields
 * are converted before align joins them, and a count that was not sent stays undefined, which
 * keeps it apart from a real 0.
 */
import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { isOn } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';

/** The live counts of a queue. */
export interface QueueStats {
  readonly id: number;
  readonly vehiclesCount: number | undefined;
  readonly availableJobs: number | undefined;
  /**
   * While this is undefined or 0, biddingType offers no bid.
   */
  readonly biddableJobs: number | undefined;
  readonly areNewBiddableJobsAvailable: boolean;
}

export const QueueStats = {
  init(message: WsMessage<'QList'>): QueueStats[] {
    // The flag is split off before the counts are spread, so the record holds it only as a
    // boolean.
    return ParallelFields.align({
      id: ParallelFields.forceNumeric(message.qNo),
      vehiclesCount: ParallelFields.forceNumeric(message.taxis),
      availableJobs: ParallelFields.forceNumeric(message.jobs),
      biddableJobs: ParallelFields.forceNumeric(message.biddableJobs),
      isNew: message.newBiddableJobsAvailable,
    }).map(({ id = NaN, isNew, ...counts }) => ({ id, ...counts, areNewBiddableJobsAvailable: isOn(isNew) }));
  },
};
