/** The server's error numbers. The text for the driver is the translation of "error.message." and the name. */
export enum ErrorCodes {
  SUCCESS = 0,
  DEFAULT = 1,
  JOB_IS_WAIT_AND_RETURN = 20,
  JOB_IS_PREPAID_CC = 21,
  BAD_JOB_GENERATION_ID = 22,
  SET_MULTISTOP_FAIL = 23,
  JOB_PAXREG_SIZE_FAIL = 24,
  JOB_PAXREG_USERID_FAIL = 25,
}
