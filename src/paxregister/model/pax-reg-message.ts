/** One report of the passenger register, kept until the dispatch server has acknowledged it. */
export interface PaxRegMessage {
  /** Identity in the queue of reports. */
  readonly qID: string;
  readonly jobID: number | null;
  /** The report is sent only while signed on to this fleet. */
  readonly fleetID: number;
  /** For each stop up to the current one the passenger's account-user number, 0 for none. */
  readonly accUserArray: readonly number[];
  /** For the same stops why the passenger was absent; empty for one who was not. */
  readonly regArray: readonly string[];
  /** When the report was made, in epoch seconds. */
  readonly currentTime: number;
}
