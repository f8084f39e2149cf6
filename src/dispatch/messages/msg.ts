import { FieldName, wireKeys } from './wire-keys';

/** What a field can hold: any JSON value. A field that was never set reads as undefined. */
export type WireValue =
  string | number | boolean | null | undefined | readonly WireValue[] | { readonly [key: string]: WireValue };

/** The fields that every message can carry. */
export type BaseField =
  'gpsLat' | 'gpsLong' | 'gpsDir' | 'gpsVel' | 'gpsAcc' | 'driverStatus' | 'messageGUID';

type Fields<Name extends FieldName> = { [N in Name]: WireValue };

/** Makes an empty message of one kind. */
export interface MessageClass<Name extends FieldName = FieldName> {
  readonly ID: string;
  new (): Msg & Fields<Name>;
}

const registry = new Map<string, MessageClass>();

/** An address, one separator and a wire ID, each of which may be missing; the JSON body follows. */
const frameHead = /^([A-Za-z0-9]*)[^]([A-Za-z0-9]*)/;

/**
 * A message to or from the dispatch server. Fields are read and written by their long names, which stand for
 * the short keys in `fields`; values pass unconverted, so whoever reads a field decides what it accepts.
 */
export class Msg {
  /** The text before the separator. An answer to an offer goes back to the address that the offer came from. */
  address?: string;

  constructor(
    readonly id: string,
    public fields: Record<string, WireValue> = {},
  ) {}

  /** Reads a frame; gives nothing when it is no message. */
  static factory(frame: string): AnyMsg | undefined {
    const head = frameHead.exec(frame);
    if (!head) {
      return undefined;
    }
    const [{ length }, address, id] = head;
    let body: unknown;
    try {
      body = JSON.parse(frame.slice(length));
    } catch (error) {
      console.debug('Unreadable frame', id, error instanceof Error ? error.name : error);
      return undefined;
    }
    if (typeof body !== 'object' || body === null || Array.isArray(body)) {
      return undefined;
    }
    const Registered = registry.get(id);
    const message = Registered ? new Registered() : (new Msg(id) as AnyMsg);
    // The parsed body itself, not a copy: it is fresh, and its keys are plain data wherever they came from.
    message.fields = body as Record<string, WireValue>;
    if (address) {
      message.address = address;
    }
    return message;
  }

  /** The frame's text. */
  toString(): string {
    return `${this.address ?? ''}=${this.id}${JSON.stringify(this.fields)}`;
  }

  /** A message of the same kind whose fields can be set without touching this one. */
  copy(): this {
    const copy = Object.create(Object.getPrototypeOf(this)) as this;
    return Object.assign(copy, this, { fields: { ...this.fields } });
  }
}

/** A message seen without knowing its kind: any field may be there. */
export type AnyMsg = Msg & Fields<FieldName>;

for (const [name, key] of Object.entries(wireKeys)) {
  Object.defineProperty(Msg.prototype, name, {
    get(this: Msg) {
      return this.fields[key];
    },
    set(this: Msg, value: WireValue) {
      this.fields[key] = value;
    },
  });
}

/** Declares a kind of message, so that frames with its ID are read as one. */
export function message<Name extends FieldName = never>(id: string): MessageClass<Name | BaseField> {
  const Message = class extends Msg {
    static readonly ID = id;

    constructor() {
      super(id);
    }
  } as unknown as MessageClass;
  registry.set(id, Message);
  return Message;
}
