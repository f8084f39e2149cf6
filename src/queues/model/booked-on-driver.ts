import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { toText } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';

/** A vehicle that waits on a queue. */
export interface BookedOnDriver {
  readonly vehicleName: string;
  readonly waitingOnQueueTime: string;
  /** In the fleet's abbreviations. */
  readonly vehicleAttributes: string | undefined;
}

export const BookedOnDriver = {
  /** A row without a name or a waiting time is no vehicle. */
  init({ vName, wTime, vAttrAbbrev }: WsMessage<'BookdrvrsList'>): BookedOnDriver[] {
    return ParallelFields.align({ vName, wTime, vAttrAbbrev }).flatMap((row) => {
      const [vehicleName, waitingOnQueueTime] = [toText(row.vName), toText(row.wTime)];
      return vehicleName && waitingOnQueueTime
        ? { vehicleName, waitingOnQueueTime, vehicleAttributes: toText(row.vAttrAbbrev) }
        : [];
    });
  },
};
