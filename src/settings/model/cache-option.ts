/** What a tester can have the phone forget, in the order in which it is cleared. */
export enum CacheOption {
  USER = 'USER',
  ACTIVE_JOB = 'ACTIVE_JOB',
  DEVICE_PREFERENCES = 'DEVICE_PREFERENCES',
  CHAT_MESSAGES = 'CHAT_MESSAGES',
  REGISTER_STAGE = 'REGISTER_STAGE',
  SIN_BIN_USERS = 'SIN_BIN_USERS',
  VEHICLE_USERS = 'VEHICLE_USERS',
  LOCKDOWN_DETAILS = 'LOCKDOWN_DETAILS',
}
