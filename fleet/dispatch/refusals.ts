import type { Refusal } from '../refusal.ts';
import type { Frame } from './frame.ts';

/** Requests whose refusal has a message of its own. */
const ownRefusals: Record<string, (refusal: Refusal, request: Frame) => Frame> = {
  SON: ({ message }) => ({ id: 'SOR', body: { SRE: false, SRT: message } }),
  GRQ: ({ message }) => ({ id: 'GHR', body: { REA: message } }),
  WARRQ: ({ message }) => ({ id: 'WARRP', body: { WARERR: message } }),
  TSARQ: ({ code, message }) => ({ id: 'TSARP', body: { SUAEI: code, SUAED: message } }),
  AC: ({ message }, { body }) => ({ id: 'JC', body: { JN: body['JN'], REA: message } }),
  PD: ({ message }, { body }) => ({
    id: 'CCA',
    body: { JN: body['MI'] ?? body['JN'], CCAO: false, CCAT: message },
  }),
};

/** How the app learns of a refusal: an error with the request's own mark, else the message made for it. */
export function refusalOf(request: Frame, refusal: Refusal): Frame | undefined {
  const GUID = request.body['GUID'];
  if (GUID !== undefined) {
    return {
      id: 'ERROR',
      body: { GUID, ERRID: refusal.code, ERRSTR: refusal.message || undefined },
    };
  }
  return ownRefusals[request.id]?.(refusal, request);
}
