export enum ChatMsgType {
  fromDriver = 0,
  fromAdmin = 1,
  /** A question from the control centre with answers to choose from. */
  withOptions = 2,
  /** A question that the driver has answered. */
  withResponse = 3,
}

/** One message between the driver and the fleet's control centre. */
export interface ChatMessage {
  /** Identity and order: later messages have higher ids. */
  readonly chatID: number;
  /** The service's own mark; `hasViewed` is the app's. */
  readonly read: boolean;
  readonly text: string;
  readonly type: ChatMsgType;
  /** ISO 8601. */
  readonly time?: string;
  readonly operator?: string;
  readonly options?: readonly string[];
  readonly response?: string;
  /** The driver has seen the message. */
  readonly hasViewed?: boolean;
  /** For whom it was fetched, in a list of an older version of the app. */
  readonly driverUserId?: number | null;
}
