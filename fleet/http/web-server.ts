/*
 * Routes whatever arrives at the one port. An upgrade request becomes a dispatch socket if its
 * path names a device. For other requests, respond tries the control address first, then the
 * services from serviceFor, and leaves the remaining paths to the app's files. The interference
 * link can cut off sockets and services, but not the controls or the files. Services return a
 * Reply, to which respond adds the shared headers before send writes it.
 */
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { dashboardPage, paymentPage } from '../backoffice/dashboard.ts';
import { samplePage } from '../backoffice/documents.ts';
import { isSigned } from '../backoffice/remote-logging.ts';
import type { BackOffice } from '../backoffice/back-office.ts';
import type { Interference } from '../control/interference.ts';
import type { Journal } from '../control/journal.ts';
import type { DispatchServer } from '../dispatch/dispatch-server.ts';
import { mapPage } from '../map/town.ts';
import type { World } from '../world.ts';
import { html, json, originOf, readBody, type Reply } from './reply.ts';
import type { StaticFiles } from './static-files.ts';

/** What answers behind the one port; a reset replaces the first three. */
export interface Site {
  /**
   * Read these through the site on each request and do not keep them: after a reset, a stored copy
   * would still point at the old state.
   */
  readonly world: World;
  readonly backOffice: BackOffice;
  readonly dispatch: DispatchServer;
  readonly control: {
    /**
     * Without a reply, respond sends nothing and leaves the response to the control code.
     */
    answer: (request: IncomingMessage, response: ServerResponse) => Promise<Reply | undefined>;
  };
  readonly app: StaticFiles;
  readonly journal: Journal;
  readonly interference: Interference;
}

/**
 * The device's name is one path segment of letters, digits, underscores, dots and hyphens; a
 * further slash makes the match fail.
 */
const dispatchPath = /^\/ws\/vexo\/([\w.-]+)$/;
/** A browser asks from another origin while the app is developed. */
const sharing = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT',
  'Access-Control-Max-Age': '600',
};

/** One HTTP server for the app, the back office, the dispatch link and the control address. */
export function createWebServer(site: Site): Server {
  // With noServer the library does not listen for upgrades itself, so the path and the link can be
  // checked before the handshake.
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 10_000_000 });
  const server = createServer((request, response) => {
    // Errors thrown while answering end here, such as a body over the limit or log text that is
    // not JSON. The caller sees a broken connection, not an error status.
    respond(site, request, response).catch((failure: unknown) => {
      console.error(failure);
      response.destroy();
    });
  });
  // On a busy machine, a connection might be closed for its idleness just as the next request comes by it.
  server.keepAliveTimeout = 0;
  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    const deviceID = dispatchPath.exec(pathOf(request))?.[1];
    // Closed without an HTTP answer, so to the phone it looks like a network failure.
    if (deviceID === undefined || site.interference.link === 'down') {
      socket.destroy();
      return;
    }
    sockets.handleUpgrade(request, socket, head, (link) =>
      site.dispatch.connect(link, deviceID, originOf(request)),
    );
  });
  return server;
}

async function respond(site: Site, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const path = pathOf(request);
  // Stands before the check of the link, or nobody could switch a link that is down back on.
  if (path === '/control' || path.startsWith('/control/')) {
    const reply = await site.control.answer(request, response);
    if (reply) {
      send(response, reply);
    }
    return;
  }
  const service = serviceFor(site, path);
  if (!service) {
    // A phone carries the app's files with it: they are there even while the fleet is not.
    send(response, await site.app.serve(path, request.headers['accept-encoding']?.toString()));
    return;
  }
  // Comes before the body is read and the service runs, so a request on a dead link changes
  // nothing.
  if (site.interference.link === 'down') {
    request.destroy();
    return;
  }
  // A browser's preflight question. It gets back the very headers it asked for, which permits ones
  // such as Authorization.
  if (request.method === 'OPTIONS') {
    const allowed = request.headers['access-control-request-headers'] ?? '';
    send(response, { status: 204, headers: { ...sharing, 'Access-Control-Allow-Headers': allowed } });
    return;
  }
  const reply = await service(request);
  // The link is looked at again because it may have changed meanwhile. Unless it is up, the work
  // is done but no answer goes out, and the caller is left waiting.
  if (reply && site.interference.link === 'up') {
    // The reply's own headers come last, so a service can override no-store.
    send(response, { ...reply, headers: { ...sharing, 'Cache-Control': 'no-store', ...reply.headers } });
  }
}

type Respond = (request: IncomingMessage) => Promise<Reply | undefined>;

/**
 * Picks by path alone and does no work yet: respond must still check the link and the method
 * before it calls the result.
 */
function serviceFor(site: Site, path: string): Respond | undefined {
  const { backOffice, world } = site;
  if (backOffice.serves(path)) {
    return async (request) =>
      backOffice.answer({
        path,
        verb: queryOf(request),
        text: (await readBody(request)).toString(),
        origin: originOf(request),
        authorization: request.headers.authorization,
      });
  }
  if (path.startsWith('/logging/api/')) {
    return (request) => log(site, path.slice('/logging/api/'.length), request);
  }
  if (path === '/bank/card-fields.js') {
    return async () => ({
      type: 'text/javascript; charset=utf-8',
      content: await readFile(new URL('../bank/card-fields.js', import.meta.url)),
    });
  }
  if (path === '/bank') {
    return async (request) => {
      const uuid = queryOf(request);
      if (request.method === 'POST') {
        // Any other body counts as a no from the cardholder.
        const approved = (await readBody(request)).toString() === 'answer=yes';
        const Location = backOffice.bank.settle(uuid, approved);
        // Status 303 makes the browser fetch the next page with GET, so reloading that page does
        // not send the decision again.
        return Location === undefined ? { status: 404 } : { status: 303, headers: { Location } };
      }
      const page = backOffice.bank.page(uuid);
      return page === undefined ? { status: 404 } : html(page);
    };
  }
  if (path === '/DriverDashboard/login') {
    return async (request) => html(dashboardPage(originOf(request)));
  }
  if (path === '/DriverDashboard/pay') {
    return async () => html(paymentPage);
  }
  // Whatever follows the prefix, the page is the same.
  if (path.startsWith('/map/')) {
    return async () => html(await mapPage());
  }
  if (path.startsWith('/files/')) {
    return (request) => storeOrFetch(world, path.slice('/files/'.length), request);
  }
  return undefined;
}

/** Log records of the app, each signed, and the levels at which it should log. */
async function log({ journal }: Site, name: string, request: IncomingMessage): Promise<Reply> {
  const text = (await readBody(request)).toString();
  if (name === 'find') {
    journal.record({ kind: 'request', direction: 'in', name, body: JSON.parse(text) as unknown });
    return json({ logLevels: [] });
  }
  if (name !== 'log') {
    return { status: 404 };
  }
  // The signature covers the text as it was sent, so it is checked before parsing. A record that
  // fails is still journalled, as raw text with a note.
  if (!isSigned(text, request.headers.authorization)) {
    journal.record({ kind: 'request', direction: 'in', name, body: text, note: 'wrong signature' });
    return { status: 401 };
  }
  journal.record({ kind: 'request', direction: 'in', name, body: JSON.parse(text) as unknown });
  return json({});
}

/** The pages of documents: written once to an address that was given out, then read. */
async function storeOrFetch(world: World, name: string, request: IncomingMessage): Promise<Reply> {
  // Looked up before the method matters: a PUT to a name that is neither in world.files nor a
  // sample page gets 404, so uploads cannot create names.
  const stored = world.files.get(name) ?? samplePage(name);
  if (!stored) {
    return { status: 404 };
  }
  if (request.method === 'PUT') {
    const type = request.headers['content-type'] ?? 'application/octet-stream';
    world.files.set(name, { type, content: await readBody(request) });
    return { status: 201 };
  }
  // What somebody uploaded must not run as a page of this address.
  return {
    ...stored,
    headers: { 'Content-Security-Policy': 'sandbox', 'X-Content-Type-Options': 'nosniff' },
  };
}

function send(response: ServerResponse, { status = 200, type, content = '', headers }: Reply): void {
  response.writeHead(status, {
    ...(type === undefined ? {} : { 'Content-Type': type }),
    ...(status === 204 ? {} : { 'Content-Length': Buffer.byteLength(content) }),
    ...headers,
  });
  response.end(content);
}

/** The path as it stands: decoding and normalising are for whoever looks for a file. */
function pathOf({ url = '/' }: IncomingMessage): string {
  // "/bank?abc" gives "/bank".
  return url.split('?', 1)[0] ?? '/';
}

function queryOf({ url = '' }: IncomingMessage): string {
  // "/bank?abc" gives "abc", with percent signs left undecoded.
  return url.slice(url.indexOf('?') + 1);
}
