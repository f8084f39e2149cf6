import type { Driver, FleetMembership } from '../data/accounts.ts';
import type { Refusal } from '../refusal.ts';
import type { Fields } from '../values.ts';

/** One request to a back-office service: the verb is the address's query, the body a JSON object. */
export interface Call {
  readonly verb: string;
  readonly body: Fields;
  /** Scheme, host and port as the caller named them: the address of everything else here. */
  readonly origin: string;
}

/** Who calls, as the session token says. */
export interface Session {
  readonly driver: Driver;
  /** None while the driver has no fleet. */
  readonly fleet?: FleetMembership;
}

export interface Service {
  /** Verbs for anybody. */
  readonly open?: Readonly<Record<string, (call: Call) => Fields>>;
  /** Verbs that need a valid session token. */
  readonly verbs: Readonly<Record<string, (call: Call, session: Session) => Fields>>;
  /** Whether the token must be one of a fleet. */
  readonly needsFleet?: boolean;
  readonly unknownVerb: Refusal;
  readonly badRequest: Refusal;
  /** The reply to a call without a valid token. */
  readonly noSession: Refusal | Fields;
  readonly results: ResultStyle;
}

/** How a service writes its result codes. */
export interface ResultStyle {
  readonly success: Fields;
  readonly refuse: (refusal: Refusal) => Fields;
}

/** A result code beside its text. */
export const codeAndText: ResultStyle = {
  success: { errorCode: 0 },
  refuse: ({ code, message }) => ({ errorCode: code, error: message }),
};

/** A result code alone. */
export const codeAlone: ResultStyle = {
  success: { error: 0 },
  refuse: ({ code }) => ({ error: code }),
};
