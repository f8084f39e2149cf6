import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { toText } from '../../dispatch/messages/settings';
import { WsMessage, WsMsg } from '../../dispatch/messages/ws-msg';

/** Where the driver stands on a queue: 1 is its head, 0 or none means not on it. */
export interface QueuePosition {
  readonly id: number;
  readonly position: number | undefined;
}

export const QueuePosition = {
  /** A queue number below 0 says that the driver holds no position anywhere. */
  init(message: WsMessage<'QPos'>): QueuePosition[] {
    const positions = read(message);
    return positions.some(({ id }) => id < 0) ? [] : positions;
  },
};

/** The server's command that puts the driver on a queue or takes him off. */
export interface ForcedBookStatusChange {
  readonly isBookedOn: boolean;
  readonly reason: string | undefined;
  /** Only where the driver was booked on. */
  readonly queue?: readonly QueuePosition[];
}

export const ForcedBookStatusChange = {
  init(message: WsMessage<'CmndBookOn'> | WsMessage<'CmndBookOff'>): ForcedBookStatusChange {
    const reason = toText(message.reason);
    return message.id === WsMsg.CmndBookOn.ID
      ? { isBookedOn: true, reason, queue: read(message as WsMessage<'CmndBookOn'>) }
      : { isBookedOn: false, reason };
  },
};

function read({ qNo, qPos }: WsMessage<'QPos'> | WsMessage<'CmndBookOn'>): QueuePosition[] {
  return ParallelFields.align({
    id: ParallelFields.forceNumeric(qNo),
    position: ParallelFields.forceNumeric(qPos),
  }).map(({ id = NaN, position }) => ({ id, position }));
}
