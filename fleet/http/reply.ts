/*
 * Describes HTTP answers as plain values, which leaves the writing to the caller, and reads a
 * request's body and origin.
 */
import type { IncomingMessage } from 'node:http';

/** What goes back over HTTP. */
export interface Reply {
  readonly status?: number;
  readonly type?: string;
  readonly content?: string | Buffer;
  readonly headers?: Readonly<Record<string, string>>;
}

export const json = (value: unknown, status = 200): Reply => ({
  status,
  type: 'application/json',
  content: JSON.stringify(value),
});

export const html = (content: string, status = 200): Reply => ({
  status,
  type: 'text/html; charset=utf-8',
  content,
});

const largestBody = 30_000_000;

export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    // Counted before the chunk is kept, so memory stays bounded even if no length was announced.
    // Exactly 30,000,000 bytes still pass.
    if (size > largestBody) {
      throw new Error('The body is too large');
    }
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** Scheme, host and port as the caller named them, also through a proxy. */
export function originOf({ headers }: IncomingMessage): string {
  // Proxies may append to these headers: "https, http" gives "https", the entry nearest the
  // caller.
  const first = (value: string | string[] | undefined): string | undefined =>
    (Array.isArray(value) ? value[0] : value)?.split(',')[0]?.trim();
  const scheme = first(headers['x-forwarded-proto']) === 'https' ? 'https' : 'http';
  const host = first(headers['x-forwarded-host']) ?? headers.host ?? '';
  // The host is text from the caller and goes into addresses, so one with other characters, or
  // none, becomes localhost.
  return `${scheme}://${/^[\w.:[\]-]+$/.test(host) ? host : 'localhost'}`;
}
