/*
 * Turns a request path into a file of the built app, with the type, caching and compression that
 * suit it. serve asks find for the file and its modification time, picks an encoding from the type
 * and the caller's header, and has pack read or compress the content. The compressed results are
 * shared between requests in one map.
 */
import { readFile, stat } from 'node:fs/promises';
import { extname, join, normalize } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { html, type Reply } from './reply.ts';

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};
/**
 * Images such as PNG and fonts are compressed already and go out as they are; SVG is text and does
 * match.
 */
const compressible = /^text\/|json|javascript|svg|wasm/;
/** The build puts a hash of the content into these names, so they never change. */
const hashed = /-[A-Z0-9]{8}\.\w+$/;

type Encoding = 'br' | 'gzip' | 'identity';

/** Serves the built app; every path that is no file is a page of the app. */
export class StaticFiles {
  private readonly folder: string;
  /** Compressed once for each version of a file. */
  private readonly packed = new Map<string, Promise<Buffer>>();

  constructor(folder: string) {
    this.folder = folder;
  }

  async serve(path: string, acceptEncoding = ''): Promise<Reply> {
    const wanted = await this.find(path);
    if (!wanted) {
      // A path without an extension was looked up as index.html, so its absence means there is no
      // build. A missing file with an extension gets a bare 404.
      return extname(path) === ''
        ? html('<!doctype html><title>Demo fleet</title><p>The app has not been built yet.', 404)
        : { status: 404 };
    }
    const { file, version } = wanted;
    const type = types[extname(file)] ?? 'application/octet-stream';
    const encoding = compressible.test(type) ? preferred(acceptEncoding) : 'identity';
    // Hashed names may be kept for 31,536,000 seconds, which is 365 days. The others must be
    // checked with the server before each reuse. Vary is sent even for uncompressed content, so
    // that caches keep the encodings apart.
    return {
      type,
      content: await this.pack(file, version, encoding),
      headers: {
        'Cache-Control': hashed.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
        Vary: 'Accept-Encoding',
        ...(encoding === 'identity' ? {} : { 'Content-Encoding': encoding }),
      },
    };
  }

  private async find(path: string): Promise<{ file: string; version: number } | undefined> {
    // Normalised from the root, so that no path leads out of the folder.
    const file = join(this.folder, extname(path) === '' ? 'index.html' : normalize(`/${path}`));
    // A failed stat counts as no file, and so does a folder.
    const details = await stat(file).catch(() => undefined);
    return details?.isFile() ? { file, version: details.mtimeMs } : undefined;
  }

  private async pack(file: string, version: number, encoding: Encoding): Promise<Buffer> {
    if (encoding === 'identity') {
      return readFile(file);
    }
    // The modification time is part of the key, so a rebuilt file is compressed afresh under the
    // same name.
    const key = `${file} ${version} ${encoding}`;
    // The map holds the promise, not the buffer: requests that arrive during the compression wait
    // for the same work.
    const packed = this.packed.get(key) ?? readFile(file).then((content) => compress(content, encoding));
    this.packed.set(key, packed);
    return packed;
  }
}

function preferred(acceptEncoding: string): Encoding {
  // The order here decides, not the one in the header: "gzip, deflate, br" gives br.
  return (['br', 'gzip'] as const).find((encoding) => acceptEncoding.includes(encoding)) ?? 'identity';
}

function compress(content: Buffer, encoding: 'br' | 'gzip'): Promise<Buffer> {
  // Brotli would default to quality 11, which is much slower; 7 gives up some size for a quicker
  // first answer.
  return encoding === 'gzip'
    ? promisify(gzip)(content)
    : promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 7 } });
}
