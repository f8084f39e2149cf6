interface DeskCall {
  readonly method: string;
  readonly parameters: readonly unknown[];
}

type Method<Desk> = keyof Desk & string;
type Parameters<Desk, Name extends keyof Desk> = Desk[Name] extends (...parameters: infer P) => unknown
  ? P
  : never;
type Answer<Desk, Name extends keyof Desk> = Desk[Name] extends (...parameters: never[]) => infer A
  ? Awaited<A>
  : never;

/** An object that does its work in a worker, which `serve` has given it to. The screen would stand still meanwhile. */
export class WorkerDesk<Desk> {
  /** It answers no call any more. */
  hasFailed = false;
  private readonly failure: Promise<never>;

  constructor(private readonly worker: Worker) {
    this.failure = new Promise<never>((_, reject) => {
      worker.onerror = ({ message }) => {
        this.hasFailed = true;
        reject(new Error(`The worker has failed: ${message}`));
      };
    });
    // Whoever waits for an answer hears of it.
    this.failure.catch(() => undefined);
  }

  call<Name extends Method<Desk>>(
    method: Name,
    ...parameters: Parameters<Desk, Name>
  ): Promise<Answer<Desk, Name>> {
    const answer = new Promise<Answer<Desk, Name>>((resolve, reject) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }: MessageEvent<{ answer: Answer<Desk, Name>; failure?: string }>) => {
        port1.close();
        if (data.failure === undefined) {
          resolve(data.answer);
        } else {
          reject(new Error(data.failure));
        }
      };
      this.worker.postMessage({ method, parameters } satisfies DeskCall, [port2, ...picturesOf(parameters)]);
    });
    return Promise.race([answer, this.failure]);
  }

  /** Takes all that the worker needed of the phone's memory with it. Nobody gets an answer any more. */
  close(): void {
    this.worker.terminate();
  }
}

/** For the worker: has the desk answer each call by the port that comes with it. */
export function serve(desk: object): void {
  const methods = desk as Record<string, (...parameters: unknown[]) => unknown>;
  addEventListener('message', async ({ data, ports: [port] }: MessageEvent<DeskCall>) => {
    try {
      const answer = await methods[data.method](...data.parameters);
      port.postMessage(
        { answer },
        picturesOf([answer, (answer as { picture?: unknown } | undefined)?.picture]),
      );
    } catch (error) {
      port.postMessage({ failure: String(error) });
    }
  });
}

/** They are handed over: a copy would take as much memory again. */
function picturesOf(values: readonly unknown[]): ImageBitmap[] {
  return values.filter((value) => value instanceof ImageBitmap);
}
