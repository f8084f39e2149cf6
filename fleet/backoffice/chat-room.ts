/*
 * Keeps one conversation per driver in memory, made on first access and filled with two weeks of
 * invented talk for an established driver. `of` is the way in for reading, answering and adding
 * alike, so the past is in place before anything new is appended. All conversations draw their IDs
 * from one counter, and within each of them the IDs rise with the order of the messages, which
 * lets a reader ask for those after the last one it has. The message objects are shared with the
 * callers, so a change to `read` or `type` shows everywhere.
 */
import { isEstablished } from '../data/accounts.ts';
import type { Frame } from '../dispatch/frame.ts';
import { Refusal } from '../refusal.ts';
import { daysAgo } from './past-jobs.ts';

export const ChatKind = { fromDriver: 0, fromOffice: 1, question: 2, answered: 3 } as const;
export type ChatKind = (typeof ChatKind)[keyof typeof ChatKind];

export interface ChatMessage {
  readonly chatID: number;
  readonly time: string;
  readonly text: string;
  readonly operator: string;
  type: ChatKind;
  /** Whether a phone has fetched it. */
  read: boolean;
  readonly options?: readonly string[];
  response?: string;
}

/** What the office writes and the driver answers: in the morning and in the afternoon in turn. */
const smallTalk = [
  [
    'Good morning. The ring road is closed at Mill Lane until noon.',
    'Thanks, I will go round by the harbour.',
  ],
  [
    'The passenger from the hospital has left an umbrella in your car.',
    'Found it. I will bring it in tonight.',
  ],
  ['Good morning. Can you check the tyre pressure before you start?', 'Done, all four are fine.'],
  ['Does the card reader work again?', 'Yes, it only needed a new cable.'],
  ['Good morning. The school has asked for the side gate today.', 'All right, side gate.'],
  ['Mrs Smith has called to say thank you for the help with her bags.', 'How kind of her!'],
  ['Good morning. There is a fair at the Market Hall all day.', 'Good to know, I will stay near.'],
  ['Could you hand in your fuel receipts this week?', 'They are on your desk.'],
  ['Good morning. There are road works on the bridge, please take care.', 'Will do.'],
  ['The hotel wants to know who was so quick this afternoon.', 'That was me. No traffic at all!'],
] as const;

/** The written conversations between the control centre and each driver. */
export class ChatRoom {
  private readonly conversations = new Map<number, ChatMessage[]>();
  /**
   * Counts across all drivers. Past talk uses it up too: 28 pairs and 3 single messages take 59
   * IDs, so the first established driver gets 501 to 559 and the next message 560.
   */
  private nextID = 501;
  private nextMailNumber = 1;

  /** Those who have opened theirs. */
  get drivers(): number[] {
    // Reading through `of` is enough to be listed here, even when the conversation is empty.
    return [...this.conversations.keys()];
  }

  /** Oldest first. */
  of(driverUserID: number): readonly ChatMessage[] {
    const conversation =
      this.conversations.get(driverUserID) ?? (isEstablished(driverUserID) ? this.pastTalk() : []);
    // Stored at once, because building the past talk again would give it new IDs and lose later
    // changes.
    this.conversations.set(driverUserID, conversation);
    return conversation;
  }

  fromDriver(driverUserID: number, text: string): ChatMessage {
    return this.add(driverUserID, { type: ChatKind.fromDriver, text, operator: '', read: true });
  }

  /** A message from the control centre; with options it is a question. */
  fromOffice(driverUserID: number, text: string, options: readonly string[] = []): ChatMessage {
    return this.add(driverUserID, {
      type: options.length ? ChatKind.question : ChatKind.fromOffice,
      text,
      operator: 'Jamie',
      read: false,
      options: options.length ? options : undefined,
    });
  }

  respond(driverUserID: number, chatID: unknown, option: unknown): ChatMessage {
    // Compared strictly, so an ID sent as text finds nothing.
    const question = this.of(driverUserID).find((message) => message.chatID === chatID);
    // The option is an index: with `Yes`, `No` and `Call me`, 2 or '2' gives `Call me`, and 3
    // gives undefined and is refused. Messages without options end in the same refusal.
    const response = question?.options?.[Number(option)];
    if (!question || response === undefined) {
      throw new Refusal(3, 'There is no such question or answer');
    }
    question.type = ChatKind.answered;
    question.response = response;
    return question;
  }

  /** A text to everybody, which goes over the dispatch link alone. */
  broadcast(text: string): Frame {
    // Numbered by a counter of its own and not entered in any conversation.
    return { id: 'M', body: { MN: String(this.nextMailNumber++), MOP: 'Jamie', MB: text } };
  }

  /** That of the last two weeks, all of it read. */
  private pastTalk(): ChatMessage[] {
    // Takes the next ID whenever it is called, so the messages must be built oldest first.
    const past = (
      [days, hour, minute]: readonly [number, number, number],
      type: ChatKind,
      text: string,
      more: Partial<ChatMessage> = {},
    ): ChatMessage => ({
      chatID: this.nextID++,
      time: new Date(new Date(daysAgo(days)).setHours(hour, minute)).toISOString(),
      type,
      text,
      operator: type === ChatKind.fromDriver ? '' : 'Jamie',
      read: true,
      ...more,
    });
    const routine = Array.from({ length: 28 }, (_, index) => {
      // Two entries a day: index 0 is 14 days ago at 7, index 1 the same day at 15, and index 27
      // yesterday at 15. The answer follows four minutes after the text.
      const [days, hour] = [14 - Math.floor(index / 2), index % 2 ? 15 : 7];
      // The ten pairs repeat from index 10 on. As their number is even, the morning texts stay in
      // the morning.
      const [text, answer] = smallTalk[index % smallTalk.length];
      return [
        past([days, hour, 40], ChatKind.fromOffice, text),
        past([days, hour, 44], ChatKind.fromDriver, answer),
      ];
    });
    return [
      ...routine.flat(),
      past([1, 16, 5], ChatKind.fromDriver, 'Is the car wash at the depot open on Sundays?'),
      past([1, 16, 12], ChatKind.fromOffice, 'Yes, from 8 to 14.'),
      past([1, 17, 30], ChatKind.answered, 'Can you work the late shift on Friday?', {
        options: ['Yes', 'No', 'Call me'],
        response: 'Yes',
      }),
    ];
  }

  private add(driverUserID: number, message: Omit<ChatMessage, 'chatID' | 'time'>): ChatMessage {
    // Must come before the new ID is taken, or past talk built here would get higher IDs than the
    // message that follows it.
    const conversation = this.of(driverUserID);
    const added = { chatID: this.nextID++, time: new Date().toISOString(), ...message };
    // A new array replaces the old one, so a list that `of` returned earlier does not grow.
    this.conversations.set(driverUserID, [...conversation, added]);
    return added;
  }
}
