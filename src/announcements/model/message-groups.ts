import type { ChatMessage } from '../../chat/model/chat-message';

/** What is shown together: a question stands alone, so that its answers do. */
export function ungroupMessagesWithOptions(messages: readonly ChatMessage[]): ChatMessage[][] {
  const groups: ChatMessage[][] = [];
  for (const message of messages) {
    const last = groups.at(-1);
    if (last && !message.options && !last[0].options) {
      last.push(message);
    } else {
      groups.push([message]);
    }
  }
  return groups;
}
