/** Why the card terminal could not be used. The texts for the driver go by these names. */
export enum SumupErrorCode {
  SUCCESS = 0,
  NO_BLUETOOTH_DEVICE = 11,
  NO_BLUETOOTH_CONNECTION = 12,
  TRANSACTION_TIMEOUT = 13,
  TRANSACTION_CANCELLED = 14,
  CARD_DECLINED = 15,
  AMOUNT_TOO_LOW = 16,
  GATEWAY_ERROR = 17,
  INTERNAL_ERROR = 18,
  RAW_ERROR = 19,
  NETWORK_ERROR = 20,
  NO_LOCATION_ERROR = 21,
  NO_BLUETOOTH = 22,
  TRANSACTION_FAILED = 23,
  GEOLOCATION_REQUIRED = 24,
  INVALID_PARAMETER = 25,
  INVALID_TOKEN = 26,
  PERMISSION_DENIED = 27,
  NOT_LOGGED_IN = 28,
  INVALID_API_KEY = 29,
}

/** Why the dispatch server has no token for the card terminal. */
export enum SumupTokenError {
  SUCCESS = 0,
  NO_AUTH_TOKEN = 1,
  NO_EXPIRY = 2,
  NO_CLIENT_ID = 3,
  NO_CLIENT_SECRET = 4,
  REFRESH_TOKEN = 5,
  SUMUP_RETURN = 6,
  CLIENT_ERROR = 7,
  SUMUP_SERVER_ERROR = 8,
  INVALID = 9,
  UNKNOWN = 999,
}

export interface TerminalError {
  /** Mostly a `SumupErrorCode`. */
  readonly code: number;
  /** The failure's own description; may be empty. */
  readonly error: string;
  /** The dispatch server gave no token; absent when the terminal itself failed. */
  readonly tokenFromVEXO?: true;
}

/** Logs the card terminal in as the fleet's merchant. A secret: it stays in memory. */
export interface SumupAccessToken {
  readonly accessToken: string;
  readonly expiry: number;
}

/** What a failure means, in whichever form the terminal, the dispatch server or the app itself has thrown it. */
export function toTerminalError(failure: unknown): TerminalError {
  if (isServerTokenError(failure)) {
    return failure;
  }
  return { code: codeOf(failure) ?? SumupErrorCode.TRANSACTION_FAILED, error: '' };
}

/** By this name the failure has its text, and its place in a log: what else it carries may be a secret. */
export function nameOf(failure: unknown): string {
  return SumupErrorCode[toTerminalError(failure).code] ?? 'INTERNAL_ERROR';
}

/** A failure of the dispatch server to give a token comes with its own words. */
export function isServerTokenError(failure: unknown): failure is TerminalError {
  return typeof failure === 'object' && failure !== null && 'tokenFromVEXO' in failure;
}

/** With these, nobody has looked for the payment: also a token that has run out opens no records. */
const unanswered = [
  SumupErrorCode.NETWORK_ERROR,
  SumupErrorCode.TRANSACTION_TIMEOUT,
  SumupErrorCode.INVALID_TOKEN,
];

/** Whether a failure to find a payment says that there was none. Without an answer it may have gone through. */
export function isAnswer(failure: unknown): boolean {
  const code = codeOf(failure);
  return code !== undefined && !unanswered.includes(code);
}

/** A phone's bridge hands a number on as it is, as text, or by its name, and mostly as a member of an error. */
function codeOf(failure: unknown): number | undefined {
  if (typeof failure === 'string') {
    const code: unknown = /^\d+$/.test(failure) ? Number(failure) : Reflect.get(SumupErrorCode, failure);
    return typeof code === 'number' ? code : undefined;
  }
  if (typeof failure === 'object' && failure !== null) {
    const { code, message } = failure as { code?: unknown; message?: unknown };
    return codeOf(code) ?? codeOf(message);
  }
  return typeof failure === 'number' ? failure : undefined;
}
