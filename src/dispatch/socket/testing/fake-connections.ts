import { Connection, ConnectionReports, LinkProblem, OpenConnection } from '../connection';

/** A connection in the hands of a test, which plays the network and the server. */
export class FakeConnection implements Connection {
  readonly frames: string[] = [];
  isClosed = false;
  private writing = Promise.resolve();
  end!: (problem: LinkProblem) => void;
  readonly ended = new Promise<LinkProblem>((resolve) => (this.end = resolve));

  constructor(
    readonly address: string,
    readonly reports: ConnectionReports,
  ) {}

  async send(frame: string): Promise<void> {
    this.frames.push(frame);
    await this.writing;
  }

  /** The phone takes its time over what is sent from now on, and then could not write it. */
  hold(): () => void {
    let refuse!: () => void;
    this.writing = new Promise((_, reject) => (refuse = reject));
    return refuse;
  }

  close(): void {
    this.isClosed = true;
  }
}

export class FakeConnections {
  /** Every connection that was opened, oldest first. */
  readonly all: FakeConnection[] = [];

  readonly open: OpenConnection = (address, reports) => {
    const connection = new FakeConnection(address, reports);
    this.all.push(connection);
    return connection;
  };

  get latest(): FakeConnection {
    const latest = this.all.at(-1);
    if (!latest) {
      throw new Error('No connection was opened');
    }
    return latest;
  }

  /** The fields of every message of one kind that the app has sent, over whichever connection. */
  sent(id: string): Record<string, unknown>[] {
    return this.all
      .flatMap(({ frames }) => frames)
      .filter((frame) => frame.startsWith(`=${id}{`))
      .map((frame) => JSON.parse(frame.slice(id.length + 1)) as Record<string, unknown>);
  }
}
