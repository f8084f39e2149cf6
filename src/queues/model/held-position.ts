import { QueuePosition } from './queue-position';

/** Where the driver is shown to stand on a queue. */
export interface HeldPosition extends QueuePosition {
  /** A worse position has come in since. */
  readonly hasBeenDemoted?: boolean;
}

export const HeldPosition = {
  /** Others often move ahead for a moment only: a driver keeps the position held so far until it gets better. */
  hold(held: readonly HeldPosition[], latest: readonly QueuePosition[]): readonly HeldPosition[] {
    return latest.map(({ id, position }) => {
      const best = held.find((place) => place.id === id)?.position ?? 0;
      const hasBeenDemoted = best > 0 && (position ?? 0) > best;
      return { id, position: hasBeenDemoted ? best : position, hasBeenDemoted };
    });
  },
};
