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
