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

type Body = Record<string, WireValue>;

const registry = new Map<string, new (fields: Body) => Msg>();

/**
 * A message to or from the dispatch server. Fields are read and written by their long names, which stand for
 * the short keys in `fields`; values pass unconverted, so whoever reads a field decides what it accepts.
 */
export class Msg {
  /** The text before the separator. An answer to an offer goes back to the address that the offer came from. */
  address?: string;

  constructor(
    readonly id: string,
    readonly fields: Body = {},
  ) {}

  /**
   * Reads a frame: an address and one separator, a wire ID, and a JSON object. The address and the ID are runs
   * of letters and digits that may be empty. Gives nothing when the text is no message.
   */
  static factory(frame: string): AnyMsg | undefined {
    const separator = endOfWord(frame, 0);
    const bodyStart = endOfWord(frame, separator + 1);
    const id = frame.slice(separator + 1, bodyStart);
    let body: unknown;
    try {
      body = JSON.parse(frame.slice(bodyStart));
    } catch (error) {
      console.debug('Unreadable frame', id, error instanceof Error ? error.name : error);
      return undefined;
    }
    if (!isBody(body)) {
      console.debug('Frame without fields', id);
      return undefined;
    }
    const Registered = registry.get(id);
    // The parsed body itself, not a copy: assigning its keys to another object could reach that one's prototype.
    const message = (Registered ? new Registered(body) : new Msg(id, body)) as AnyMsg;
    if (separator > 0) {
      message.address = frame.slice(0, separator);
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

/**
 * The long names stand behind the class, on an object that is made for so many: on the class itself each one would
 * cost the time of all before it, and a slow phone would feel that at launch.
 */
const longNames = Object.create(null) as object;
for (const [name, key] of Object.entries(wireKeys)) {
  Object.defineProperty(longNames, name, {
    get(this: Msg) {
      return this.fields[key];
    },
    set(this: Msg, value: WireValue) {
      this.fields[key] = value;
    },
  });
}
Object.setPrototypeOf(longNames, Object.prototype);
Object.setPrototypeOf(Msg.prototype, longNames);

/** Declares a kind of message, so that frames with its ID are read as one. */
export function message<Name extends FieldName = never>(id: string): MessageClass<Name | BaseField> {
  const Message = class extends Msg {
    static readonly ID = id;

    constructor(fields?: Body) {
      super(id, fields);
    }
  };
  registry.set(id, Message);
  return Message as unknown as MessageClass;
}

function isBody(value: unknown): value is Body {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Where the run of ASCII letters and digits ends that begins at an index. */
function endOfWord(text: string, start: number): number {
  let end = start;
  while (isLetterOrDigit(text.charCodeAt(end))) {
    end++;
  }
  return end;
}

function isLetterOrDigit(code: number): boolean {
  return (code >= 48 && code <= 57) || (code >= 65 && code <= 90) || (code >= 97 && code <= 122);
}
