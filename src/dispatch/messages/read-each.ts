import { mergeMap, OperatorFunction } from 'rxjs';

import { Msg } from './msg';

/**
 * What each message says, for who listens for good. An exception would end the stream, and its listeners would hear of
 * nothing that comes later: so a message that `read` fails on is reported, and lost alone.
 */
export function readEach<Message extends Msg, Result>(
  read: (message: Message) => Result,
): OperatorFunction<Message, Result> {
  return mergeMap((message) => {
    try {
      return [read(message)];
    } catch (error) {
      reportError(new Error(`${String(error)}, reading ${String(message)}`));
      return [];
    }
  });
}
