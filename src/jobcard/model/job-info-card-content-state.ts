/** What the open card shows. */
export enum JobInfoCardContentState {
  /** The summary of the job. */
  DEFAULT = 0,
  /** The editor of the stops. */
  EDIT = 1,
  ROUTE_DETAILS = 2,
  DRIVER_NOTES_DETAILS = 3,
}
