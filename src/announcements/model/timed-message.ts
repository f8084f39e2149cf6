/** A message that interrupts whatever the driver is doing. */
export interface TimedMessage {
  /** Shown above the message. */
  readonly sender?: string | null;
  /** Names the message when an answer is chosen. */
  readonly chatId?: number;
  readonly text: string;
  /** Answers to choose from. */
  readonly options?: readonly string[];
  /** How long it may stay until it closes by itself, in seconds. */
  readonly time?: number;
  /** It may close by itself. */
  readonly shouldAutoDismiss: boolean;
}

export interface SenderGroup {
  readonly sender?: string | null;
  readonly messages: readonly TimedMessage[];
}

/** Messages in their order; those of one sender that follow each other stand together. */
export function arrangeMessages(messages: readonly TimedMessage[]): SenderGroup[] {
  const groups: { sender?: string | null; messages: TimedMessage[] }[] = [];
  for (const message of messages) {
    const last = groups.at(-1);
    if (last?.sender === message.sender && last) {
      last.messages.push(message);
    } else {
      groups.push({ sender: message.sender, messages: [message] });
    }
  }
  return groups;
}

/** How long messages that are shown together may stay, in seconds; null when one of them waits for the driver. */
export function timeToStay(messages: readonly TimedMessage[]): number | null {
  return messages.every(({ shouldAutoDismiss }) => shouldAutoDismiss)
    ? Math.max(0, ...messages.map(({ time }) => time ?? 0)) || 30
    : null;
}
