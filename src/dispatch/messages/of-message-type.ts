import { filter, OperatorFunction } from 'rxjs';

import { MessageClass, Msg } from './msg';

/** Passes on the messages of the given kinds, in their order. */
export function ofMessageType<Kinds extends readonly MessageClass<never>[]>(
  ...kinds: Kinds
): OperatorFunction<Msg, InstanceType<Kinds[number]>> {
  const ids = new Set(kinds.map((kind) => kind.ID));
  return filter((message): message is InstanceType<Kinds[number]> => ids.has(message.id));
}
