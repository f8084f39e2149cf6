/** Why a connection, and with it the link, went down. Not every reason comes with a code. */
export interface LinkProblem {
  readonly type: 'close' | 'error';
  readonly code?: number;
  readonly reason?: string;
}

/** One websocket, from the try to open it to its end. */
export interface Connection {
  /** Settles when the connection is over or never came about, whoever ended it. */
  readonly ended: Promise<LinkProblem>;
  /** Ends when the frame is written. Fails when the connection was over, though its end may not be reported yet. */
  send(frame: string): Promise<void>;
  /** Also while the connection is still being made: it then never stands, or only to be closed at once. */
  close(): void;
}

/** What a connection reports, but never before the call that opens it has returned. */
export interface ConnectionReports {
  /** May come more than once. */
  opened(): void;
  received(frame: string): void;
}

export type OpenConnection = (address: string, reports: ConnectionReports) => Connection;
