import { ChatMessage, ChatMsgType } from './chat-message';

/** 0 without messages. */
export function latestChatId(messages: readonly ChatMessage[] | null): number {
  return (messages ?? []).reduce((latest, { chatID }) => Math.max(latest, chatID), 0);
}

/** 0 without messages. */
export function earliestChatId(messages: readonly ChatMessage[] | null): number {
  return messages?.length
    ? messages.reduce((earliest, { chatID }) => Math.min(earliest, chatID), Infinity)
    : 0;
}

export function isUnread({ hasViewed, type }: ChatMessage): boolean {
  return !hasViewed && type !== ChatMsgType.fromDriver;
}

/** Both lists as one, newest first. Of two copies the first list's stays, and what the driver has seen stays seen. */
export function mergeChats(changes: readonly ChatMessage[], list: readonly ChatMessage[]): ChatMessage[] {
  const merged = new Map(list.map((message) => [message.chatID, message]));
  for (const message of changes) {
    const wasViewed = merged.get(message.chatID)?.hasViewed;
    merged.set(message.chatID, wasViewed && !message.hasViewed ? { ...message, hasViewed: true } : message);
  }
  return [...merged.values()].sort((a, b) => b.chatID - a.chatID);
}

/** The service gives its times in UTC, and does not always say so. */
export function withOffset(message: ChatMessage): ChatMessage {
  const { time } = message;
  return time && !/(z|[+-]\d\d:?\d\d)$/i.test(time) ? { ...message, time: `${time}Z` } : message;
}
