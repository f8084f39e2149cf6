import type { BaseField, Msg, WireValue } from '../messages/msg';

export type OutgoingMessage = Msg & { [Field in BaseField]: WireValue };

/** Gives the message to send in place of the one it gets, which it leaves as it is. */
export abstract class MessageFilter {
  abstract bindToMessage<T extends OutgoingMessage>(message: T): Promise<T>;
}
