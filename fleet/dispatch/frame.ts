import { isFields, type Fields } from '../values.ts';

/** One message of the dispatch link: `address=ID{...}`, the address being optional. */
export interface Frame {
  readonly id: string;
  readonly body: Fields;
  /** What tells an answer to an offer which offer it belongs to. */
  readonly address?: string;
}

const grammar = /^([A-Za-z0-9]*)=([A-Za-z0-9]+)(\{.*\})$/s;

/** Reads a frame as strictly as the app is expected to write it. */
export function readFrame(text: string): Frame | undefined {
  const [, address, id, json] = grammar.exec(text) ?? [];
  if (id === undefined || json === undefined) {
    return undefined;
  }
  try {
    const body: unknown = JSON.parse(json);
    return isFields(body) ? { id, body, address: address || undefined } : undefined;
  } catch {
    return undefined;
  }
}

/** A frame always has a body: the app drops one without. */
export function writeFrame({ address = '', id, body }: Frame): string {
  return `${address}=${id}${JSON.stringify(body)}`;
}
