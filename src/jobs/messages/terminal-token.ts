/*
 * Turns the server's answer to a token request into either an access token with its expiry or a
 * thrown `TerminalError`. The failure code picks the branch: anything but success is mapped to one
 * of the terminal's error codes, and the server's description travels with it. What is thrown is a
 * plain record, not an `Error`, so a catcher has to go by its fields.
 */
import { toNumber, toText } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';
import {
  SumupAccessToken,
  SumupErrorCode,
  SumupTokenError,
  TerminalError,
} from '../../cardterminal/model/terminal-error';

export function tokenError(code: SumupErrorCode, error = ''): TerminalError {
  return { code, error, tokenFromVEXO: true };
}

/** The token for the card terminal; throws a `TerminalError` when the server says why there is none. */
export function readToken(answer: WsMessage<'TaxiSumupAuthorizeResp'>): SumupAccessToken {
  const { sumupAuthToken, sumupAuthTokenExpiry, sumupAuthTokenError, sumupAuthTokenErrorDesc } = answer;
  if (sumupAuthTokenError !== SumupTokenError.SUCCESS) {
    throw tokenError(getErrorCodeForAuthFailure(sumupAuthTokenError), toText(sumupAuthTokenErrorDesc));
  }
  return { accessToken: toText(sumupAuthToken) ?? '', expiry: toNumber(sumupAuthTokenExpiry) };
}

/** What the server's failure means for the terminal. */
function getErrorCodeForAuthFailure(failure: unknown): SumupErrorCode {
  switch (failure) {
    case SumupTokenError.NO_CLIENT_ID:
    case SumupTokenError.NO_CLIENT_SECRET:
    case SumupTokenError.REFRESH_TOKEN:
      return SumupErrorCode.INVALID_PARAMETER;
    case SumupTokenError.NO_AUTH_TOKEN:
    case SumupTokenError.NO_EXPIRY:
    case SumupTokenError.INVALID:
      return SumupErrorCode.INVALID_TOKEN;
    case SumupTokenError.SUMUP_RETURN:
    case SumupTokenError.CLIENT_ERROR:
    case SumupTokenError.SUMUP_SERVER_ERROR:
      return SumupErrorCode.NOT_LOGGED_IN;
    // An answer that carries no failure code also ends here, since a missing value does not equal
    // `SUCCESS` either.
    default:
      return SumupErrorCode.INTERNAL_ERROR;
  }
}
