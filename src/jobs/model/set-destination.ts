/** The ways in which the driver may set a new destination, one bit each. */
const flags = {
  queues: 1,
  allShortCuts: 2,
  endUserShortCuts: 4,
  mobileShortCuts: 8,
  addressWSSearch: 32,
};

export const SetDestinationFlags = {
  ...flags,

  includes(flag: keyof typeof flags, mode: number): boolean {
    return (mode & flags[flag]) !== 0;
  },
};

/** The combinations that have a name. Others occur too, so ask for single ways with `SetDestinationFlags`. */
export enum SetDestinationMode {
  NO_EDIT = 0,
  QUEUES_ONLY = 1,
  QUEUES_AND_ALL_SHORTCUTS = 3,
  QUEUES_AND_END_USER_SHORTCUTS = 5,
  QUEUES_AND_MOBILE_SHORTCUTS = 9,
  QUEUES_END_USER_AND_MOBILE_SHORTCUTS = 13,
  ADDRESS_SEARCH_WS_ONLY = 33,
}
