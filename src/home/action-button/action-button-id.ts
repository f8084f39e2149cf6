/** What a driver can do from the home page. */
export enum ActionButtonId {
  SIGN_ON,
  SIGN_OFF,
  BREAK,
  BOOK_ON,
  FLAG_DOWN,
  HOME_TIME,
  CLEAR_HOME_TIME,
  BOOK_RETURN,
  SOS,
  REQUEST_TO_TALK,
}
