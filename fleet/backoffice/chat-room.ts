import type { Frame } from '../dispatch/frame.ts';
import { Refusal } from '../refusal.ts';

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

/** The office and the driver in turn. */
const smallTalk = [
  'Good morning. The ring road is closed at Mill Lane until noon.',
  'Thanks, I will go round by the harbour.',
  'Can you check the tyre pressure before you start?',
  'Done, all four are fine.',
  'The passenger from the hospital has left an umbrella in your car.',
  'Found it. I will bring it in tonight.',
];

/** The written conversations between the control centre and each driver. */
export class ChatRoom {
  private readonly conversations = new Map<number, ChatMessage[]>();
  private nextID = 501;
  private nextMailNumber = 1;

  /** Those who have opened theirs. */
  get drivers(): number[] {
    return [...this.conversations.keys()];
  }

  /** Oldest first. */
  of(driverUserID: number): readonly ChatMessage[] {
    const conversation = this.conversations.get(driverUserID) ?? this.begin();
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
    const question = this.of(driverUserID).find((message) => message.chatID === chatID);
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
    return { id: 'M', body: { MN: String(this.nextMailNumber++), MOP: 'Jamie', MB: text } };
  }

  /** What every driver finds at the first login: the talk of the last two weeks, all of it read. */
  private begin(): ChatMessage[] {
    const hoursAgo = (hours: number): string => new Date(Date.now() - hours * 3_600_000).toISOString();
    const past = (
      time: string,
      type: ChatKind,
      text: string,
      more: Partial<ChatMessage> = {},
    ): ChatMessage => ({
      chatID: this.nextID++,
      time,
      type,
      text,
      operator: type === ChatKind.fromDriver ? '' : 'Jamie',
      read: true,
      ...more,
    });
    const routine = Array.from({ length: 60 }, (_, index) => {
      const isDriver = index % 2 === 1;
      const text = smallTalk[index % smallTalk.length];
      return past(hoursAgo(330 - index * 5), isDriver ? ChatKind.fromDriver : ChatKind.fromOffice, text);
    });
    return [
      ...routine,
      past(hoursAgo(26), ChatKind.fromOffice, 'Welcome aboard. Write to us here whenever you need us.'),
      past(hoursAgo(25.8), ChatKind.fromDriver, 'Thanks! Is the car wash at the depot open on Sundays?'),
      past(hoursAgo(25.7), ChatKind.fromOffice, 'Yes, from 8 to 14.'),
      past(hoursAgo(3), ChatKind.answered, 'Can you work the late shift on Friday?', {
        options: ['Yes', 'No', 'Call me'],
        response: 'Yes',
      }),
    ];
  }

  private add(driverUserID: number, message: Omit<ChatMessage, 'chatID' | 'time'>): ChatMessage {
    const conversation = this.of(driverUserID);
    const added = { chatID: this.nextID++, time: new Date().toISOString(), ...message };
    this.conversations.set(driverUserID, [...conversation, added]);
    return added;
  }
}
