import { WireValue } from '../../dispatch/messages/msg';
import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { toNumber, toText } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';
import { QueueId } from './queue-id';

/** One of the fleet's queues, a rank or a zone. */
export interface QueueBase {
  readonly id: QueueId;
  readonly name: string;
  /** In degrees. */
  readonly center: { readonly latitude: number; readonly longitude: number };
}

/** Without a centre, a queue is no place to drive to. */
export function hasCentre({ center }: QueueBase): boolean {
  return Number.isFinite(center.latitude) && Number.isFinite(center.longitude);
}

/** A queue whose definition has changed, and the driver's position on it. */
export interface QueueBaseWithPosition extends QueueBase {
  readonly position: number | undefined;
}

export const QueueBase = {
  init({ qNo, qName, qLat, qLong }: WsMessage<'Config'>): QueueBase[] {
    return ParallelFields.align({ qNo, qName, qLat, qLong }).map(queue);
  },
};

export const QueueBaseWithPosition = {
  init({ qNo, qName, qLat, qLong, qPos }: WsMessage<'QDefUpdateResp'>): QueueBaseWithPosition[] {
    const position = ParallelFields.forceNumeric(qPos);
    return ParallelFields.align({ qNo, qName, qLat, qLong, position }).map((fields) => ({
      ...queue(fields),
      position: fields.position,
    }));
  },
};

function queue(fields: Record<'qNo' | 'qName' | 'qLat' | 'qLong', WireValue>): QueueBase {
  return {
    id: typeof fields.qNo === 'string' ? fields.qNo : toNumber(fields.qNo),
    name: toText(fields.qName) ?? '',
    center: {
      latitude: toNumber(fields.qLat) / 1_000_000,
      longitude: toNumber(fields.qLong) / 1_000_000,
    },
  };
}
