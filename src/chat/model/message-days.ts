import dayjs from 'dayjs';

import type { ChatMessage } from './chat-message';

export interface MessageDayGroup {
  /** By the phone's clock. */
  readonly date: string;
  readonly messages: readonly ChatMessage[];
}

/** Messages in their order, under the days on which they were written. */
export function groupByDay(messages: readonly ChatMessage[]): MessageDayGroup[] {
  const days = new Map<string, ChatMessage[]>();
  for (const message of messages) {
    const date = dayjs(message.time).format('YYYY-MM-DD');
    const day = days.get(date) ?? [];
    day.push(message);
    days.set(date, day);
  }
  return Array.from(days, ([date, messages]) => ({ date, messages }));
}
