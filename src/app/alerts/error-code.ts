/** What the driver reads, by the keys of the texts. */
export interface ErrorCodeTexts {
  readonly title?: string;
  readonly message: string;
}

/** What went wrong for a moment, for the driver. */
export interface ErrorCode extends ErrorCodeTexts {
  /**
   * The message while the band under the header tells that the link is down, where it is another one; null where the
   * driver has nothing to do about it.
   */
  readonly offline?: string | null;
}

const connection = 'error.websocket.toast.title';
/** In place of a text that says no more than that the connection is bad. */
const offline = 'error.websocket.toast.offline';

export const ErrorCode = {
  UNKNOWN: { title: connection, message: 'error.websocket.toast.default', offline },
  // These two go out by themselves as soon as the link is up again.
  JOB_UPDATE: { title: connection, message: 'error.websocket.toast.jobUpdate', offline: null },
  DRIVER_STATUS: { title: connection, message: 'error.websocket.toast.driverStatus', offline: null },
  SET_DESTINATION: { title: connection, message: 'error.websocket.toast.setDestination', offline },
  EDIT_STOPS_FIND_COORDS: {
    title: 'error.editStopsFindCoords.title',
    message: 'error.editStopsFindCoords.message',
  },
  BOOK_ON: { title: connection, message: 'error.websocket.toast.bookOn', offline },
  BOOK_ON_ALREADY_ON_Q: { message: 'error.websocket.toast.bookOnAlreadyOnQ' },
  BOOK_ON_INVALID: { message: 'error.websocket.toast.bookOnInvalid' },
  LIST_JOBS: { title: connection, message: 'error.websocket.toast.listJobs', offline },
  LIST_DRIVERS: { title: connection, message: 'error.websocket.toast.listDrivers' },
  IN_SIN_BIN: { title: connection, message: 'error.websocket.toast.inSinBin' },
  RE_PRICE_REQ: { title: connection, message: 'error.websocket.toast.repriceReq' },
  LIST_BIDDABLE_JOBS: { title: connection, message: 'error.websocket.toast.listBiddableJobs', offline },
  MUST_BOOK_ON_TO_BID: { title: connection, message: 'error.websocket.toast.mustBookOnToBid' },
  BIDDING_INVALID: { message: 'error.websocket.toast.biddingInvalid' },
  BIDDING_ON_Q: { title: connection, message: 'error.websocket.toast.biddingOnQ', offline },
  BIDDING_TOO_SOON: { message: 'error.websocket.toast.biddingTooSoon' },
  KELVO_BT_ERROR: { title: connection, message: 'error.websocket.toast.kelvoConnectivityError' },
  ACCEPT_JOB: { title: connection, message: 'error.websocket.toast.acceptJob' },
  ACCEPT_JOB_TIMEOUT: { message: 'error.websocket.toast.acceptJobTimeout' },
  STREET_HIRE: { message: 'error.websocket.toast.streetHire' },
  STREET_HIRE_TIMEOUT: { message: 'error.websocket.toast.streetHireTimeout' },
  ACCEPT_JOB_ERROR: { message: 'error.websocket.toast.acceptJobError' },
  ACCEPTED_JOB_RETURNED: { message: 'error.websocket.toast.acceptedJobReturned' },
  MOCK_LOCATION_DETECTED: { message: 'error.websocket.toast.mockLocationDetected' },
  TICKET_NUM: { title: connection, message: 'error.websocket.toast.ticketNum' },
  DISCARDED_POB: { title: 'error.discardedPob.title', message: 'error.discardedPob.message' },
  BOOK_OFF_ON_SIN_BIN_WITH_NO_DURATION: { message: 'error.bookOffOnSinBinWithNoDuration.message' },
  BOOK_OFF_OUT_OF_CRADLE: { message: 'error.bookOffOutOfCradle.message' },
  MESSAGE_NOT_SENT: { message: 'error.chat.toast' },
  ACCEPT_FOJ: { message: 'error.websocket.toast.acceptFoj' },
  ACCEPT_FOJ_TIMEOUT: { message: 'error.websocket.toast.acceptFojTimeout' },
  ACCEPT_FOJ_ERROR: { message: 'error.websocket.toast.acceptFojError' },
  REJECT_FOJ: { message: 'error.websocket.toast.rejectFoj' },
  REJECT_FOJ_TIMEOUT: { message: 'error.websocket.toast.rejectFojTimeout' },
  REJECT_FOJ_ERROR: { message: 'error.websocket.toast.rejectFojError' },
} satisfies Record<string, ErrorCode>;

/** Null where the driver has nothing to do about it. What the band of a lost link tells is not said once more. */
export function errorCodeTexts(
  { title, message, offline = message }: ErrorCode,
  isOffline: boolean,
): ErrorCodeTexts | null {
  if (!isOffline) {
    return { title, message };
  }
  return offline === null ? null : { title: title === connection ? undefined : title, message: offline };
}
