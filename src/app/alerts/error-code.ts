/** What went wrong for a moment, for the driver. Each names its text. */
export enum ErrorCode {
  UNKNOWN = 'default',
  JOB_UPDATE = 'jobUpdate',
  DRIVER_STATUS = 'driverStatus',
  SET_DESTINATION = 'setDestination',
  EDIT_STOPS_FIND_COORDS = 'editStopsFindCoords',
  BOOK_ON = 'bookOn',
  BOOK_ON_ALREADY_ON_Q = 'bookOnAlreadyOnQ',
  BOOK_ON_INVALID = 'bookOnInvalid',
  LIST_JOBS = 'listJobs',
  LIST_DRIVERS = 'listDrivers',
  IN_SIN_BIN = 'inSinBin',
  RE_PRICE_REQ = 'repriceReq',
  LIST_BIDDABLE_JOBS = 'listBiddableJobs',
  MUST_BOOK_ON_TO_BID = 'mustBookOnToBid',
  BIDDING_INVALID = 'biddingInvalid',
  BIDDING_ON_Q = 'biddingOnQ',
  BIDDING_TOO_SOON = 'biddingTooSoon',
  KELVO_BT_ERROR = 'kelvoConnectivityError',
  ACCEPT_JOB = 'acceptJob',
  ACCEPT_JOB_TIMEOUT = 'acceptJobTimeout',
  STREET_HIRE = 'streetHire',
  STREET_HIRE_TIMEOUT = 'streetHireTimeout',
  ACCEPT_JOB_ERROR = 'acceptJobError',
  ACCEPTED_JOB_RETURNED = 'acceptedJobReturned',
  MOCK_LOCATION_DETECTED = 'mockLocationDetected',
  TICKET_NUM = 'ticketNum',
  DISCARDED_POB = 'discardedPob',
  BOOK_OFF_ON_SIN_BIN_WITH_NO_DURATION = 'bookOffOnSinBinWithNoDuration',
  BOOK_OFF_OUT_OF_CRADLE = 'bookOffOutOfCradle',
  MESSAGE_NOT_SENT = 'messageNotSent',
  ACCEPT_FOJ = 'acceptFoj',
  ACCEPT_FOJ_TIMEOUT = 'acceptFojTimeout',
  ACCEPT_FOJ_ERROR = 'acceptFojError',
  REJECT_FOJ = 'rejectFoj',
  REJECT_FOJ_TIMEOUT = 'rejectFojTimeout',
  REJECT_FOJ_ERROR = 'rejectFojError',
}

/** The keys of what the driver reads. */
export interface ErrorCodeTexts {
  readonly title?: string;
  readonly message: string;
}

const connection = 'error.websocket.toast.title';

const ownTexts: Partial<Record<ErrorCode, ErrorCodeTexts>> = {
  [ErrorCode.DISCARDED_POB]: { title: 'error.discardedPob.title', message: 'error.discardedPob.message' },
  [ErrorCode.EDIT_STOPS_FIND_COORDS]: {
    title: 'error.editStopsFindCoords.title',
    message: 'error.editStopsFindCoords.message',
  },
  [ErrorCode.BOOK_OFF_ON_SIN_BIN_WITH_NO_DURATION]: {
    message: 'error.bookOffOnSinBinWithNoDuration.message',
  },
  [ErrorCode.BOOK_OFF_OUT_OF_CRADLE]: { message: 'error.bookOffOutOfCradle.message' },
  [ErrorCode.MESSAGE_NOT_SENT]: { message: 'error.chat.toast' },
};

/** Every other code has its text under one group. These come without the title that blames the connection. */
const untitled: readonly ErrorCode[] = [
  ErrorCode.ACCEPT_FOJ,
  ErrorCode.ACCEPT_FOJ_ERROR,
  ErrorCode.ACCEPT_FOJ_TIMEOUT,
  ErrorCode.ACCEPT_JOB_ERROR,
  ErrorCode.ACCEPT_JOB_TIMEOUT,
  ErrorCode.ACCEPTED_JOB_RETURNED,
  ErrorCode.BIDDING_INVALID,
  ErrorCode.BIDDING_TOO_SOON,
  ErrorCode.BOOK_ON_ALREADY_ON_Q,
  ErrorCode.BOOK_ON_INVALID,
  ErrorCode.MOCK_LOCATION_DETECTED,
  ErrorCode.REJECT_FOJ,
  ErrorCode.REJECT_FOJ_ERROR,
  ErrorCode.REJECT_FOJ_TIMEOUT,
  ErrorCode.STREET_HIRE,
  ErrorCode.STREET_HIRE_TIMEOUT,
];

/** These go out by themselves as soon as the link is up again. */
const sentLater: readonly ErrorCode[] = [ErrorCode.DRIVER_STATUS, ErrorCode.JOB_UPDATE];
/** The text of these says no more than that the connection is bad. */
const unspecific: readonly ErrorCode[] = [
  ErrorCode.UNKNOWN,
  ErrorCode.BIDDING_ON_Q,
  ErrorCode.BOOK_ON,
  ErrorCode.LIST_BIDDABLE_JOBS,
  ErrorCode.LIST_JOBS,
  ErrorCode.SET_DESTINATION,
];

/**
 * While the band under the header tells that the link is down: what came of the driver's tap, and not the same once
 * more. Null where the driver has nothing to do about it.
 */
export function errorCodeTextsOffline(code: ErrorCode): ErrorCodeTexts | null {
  if (sentLater.includes(code)) {
    return null;
  }
  if (unspecific.includes(code)) {
    return { message: 'error.websocket.toast.offline' };
  }
  const { title, message } = errorCodeTexts(code);
  return { title: title === connection ? undefined : title, message };
}

export function errorCodeTexts(code: ErrorCode): ErrorCodeTexts {
  return (
    ownTexts[code] ?? {
      title: untitled.includes(code) ? undefined : connection,
      message: `error.websocket.toast.${code}`,
    }
  );
}
