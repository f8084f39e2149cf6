import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { html, json, readBody, type Reply } from '../http/reply.ts';
import { Refusal } from '../refusal.ts';
import { asNumber, isFields, own } from '../values.ts';
import { createOperations } from './operations.ts';
import type { Controlled } from './state.ts';

/** `/control/`: a page for people, and JSON operations for tests. */
export class ControlAddress {
  private readonly fleet: Controlled;
  private readonly operations: Readonly<Record<string, (input: never) => unknown>>;

  constructor(fleet: Controlled) {
    this.fleet = fleet;
    this.operations = createOperations(fleet);
  }

  /** Nothing is returned for the live stream, which goes on. */
  async answer(request: IncomingMessage, response: ServerResponse): Promise<Reply | undefined> {
    if (!isFromThisMachine(request)) {
      return { status: 403 };
    }
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost');
    const name = pathname.replace(/^\/control\/?/, '');
    if (request.method === 'GET' && name === '') {
      return html(await readFile(new URL('page.html', import.meta.url), 'utf8'));
    }
    if (request.method === 'GET' && name === 'events') {
      this.stream(response, asNumber(searchParams.get('after')) ?? 0);
      return undefined;
    }
    if (request.method === 'GET' && name === 'state') {
      return json(await this.perform('state', {}));
    }
    // A page of another origin cannot send JSON here without asking first, and is not answered then.
    if (request.method !== 'POST' || !request.headers['content-type']?.startsWith('application/json')) {
      return { status: 405 };
    }
    const text = (await readBody(request)).toString();
    try {
      return json(await this.perform(name, text === '' ? {} : JSON.parse(text)));
    } catch (failure) {
      const status = failure instanceof Refusal || failure instanceof SyntaxError ? 400 : 500;
      return json({ error: failure instanceof Error ? failure.message : String(failure) }, status);
    }
  }

  private async perform(name: string, input: unknown): Promise<unknown> {
    const operation = own(this.operations, name);
    if (!operation || !isFields(input)) {
      throw new Refusal(400, `There is no operation ${name} with such input`);
    }
    return operation(input as never);
  }

  /** Server-sent events: what the journal holds, then each new entry. */
  private stream(response: ServerResponse, after: number): void {
    response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' });
    const write = (entry: unknown): void => void response.write(`data: ${JSON.stringify(entry)}\n\n`);
    for (const entry of this.fleet.journal.list({ after }).slice(-300)) {
      write(entry);
    }
    response.on('close', this.fleet.journal.follow(write));
  }
}

/** Through the loopback, under a name of this machine, and not handed on by a proxy for somebody else. */
function isFromThisMachine({ socket, headers }: IncomingMessage): boolean {
  return (
    /^(::ffff:)?127\.|^::1$/.test(socket.remoteAddress ?? '') &&
    /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(headers.host ?? '') &&
    headers['x-forwarded-for'] === undefined
  );
}
