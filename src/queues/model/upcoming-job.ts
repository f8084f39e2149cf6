import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { toNumberOr0, toText } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';

/** A job that waits on a queue. */
export interface UpcomingJob {
  readonly pickupTime: string;
  readonly pickupAddress: string | undefined;
  readonly destAddress: string | undefined;
  /** What the driver and the vehicle must have, in the fleet's abbreviations. */
  readonly driverAttributes: string | undefined;
  readonly vehicleAttributes: string | undefined;
  /** Metres; 0 when it is not known. */
  readonly tripDistance: number;
}

export const UpcomingJob = {
  /** A row without a pick-up time is no job. */
  init({ pTime, pAddr, dAddr, dAttrAbbrev, vAttrAbbrev, tripDist }: WsMessage<'UpjobsList'>): UpcomingJob[] {
    return ParallelFields.align({ pTime, pAddr, dAddr, dAttrAbbrev, vAttrAbbrev, tripDist }).flatMap(
      (row) => {
        const pickupTime = toText(row.pTime);
        return pickupTime
          ? {
              pickupTime,
              pickupAddress: toText(row.pAddr),
              destAddress: toText(row.dAddr),
              driverAttributes: toText(row.dAttrAbbrev),
              vehicleAttributes: toText(row.vAttrAbbrev),
              tripDistance: toNumberOr0(row.tripDist),
            }
          : [];
      },
    );
  },
};
