/** How the driver wants the queues sorted; kept in the device's preferences by these texts. */
export enum QueueSortOrder {
  DEFAULT = 'DEFAULT',
  DISTANCE = 'DISTANCE',
  ALPHABETICAL = 'ALPHABETICAL',
  AVAILABLE_JOBS = 'AVAILABLE_JOBS',
  BIDDABLE_JOBS = 'BIDDABLE_JOBS',
  BIDDABLE_JOBS_LEGACY = 'BIDDABLE_JOBS_LEGACY',
  MOST_VEHICLES = 'MOST_VEHICLES',
  LEAST_VEHICLES = 'LEAST_VEHICLES',
}
