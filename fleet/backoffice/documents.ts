/*
 * Lets a driver list, save, upload and download compliance documents, and sorts the same documents
 * for the administration. A new document is first saved by `updatedocument` without pages;
 * `uploaddocument` then gives it page names and hands out one address for each, and
 * `downloaddocument` gives out those addresses again. The verbs change the stored objects of the
 * session's account in place, so `documentLists` sees the new state when given that account's
 * documents. Times are kept in milliseconds, while the app sends seconds and is shown formatted
 * text.
 */
import { randomUUID } from 'node:crypto';
import { Refusal } from '../refusal.ts';
import { asNumber, asText, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { Approval, documentTypes, type StoredDocument } from './document-seeds.ts';
import type { PortalAccount } from './portal-accounts.ts';
import type { Service, Session } from './service.ts';

const DocumentResult = { invalidID: 13, invalidPageCount: 14, notFound: 15, invalidName: 16 } as const;

/** The compliance documents; their pages lie in a store of files, one address each. */
export function documentVerbs(world: World, account: (session: Session) => PortalAccount): Service['verbs'] {
  // Searches the session's own account alone and compares strictly; a document held elsewhere
  // counts as not found.
  const find = (session: Session, docID: unknown): StoredDocument => {
    const document = account(session).documents.find((stored) => stored.docID === docID);
    if (!document) {
      throw new Refusal(DocumentResult.notFound);
    }
    return document;
  };
  return {
    // The page names are blanked by `pages: undefined`, which JSON leaves out; the first of them
    // is still told as `path`.
    listdocuments: (_, session) => ({
      currentDocs: account(session).documents.map((document) => ({
        ...document,
        vehicleReg:
          world.accounts.vehicles.find((vehicle) => vehicle.vehicleID === document.vehicleID)?.registration ??
          '',
        start: dateText(document.start),
        expiry: dateText(document.expiry),
        path: document.pages[0] ?? '',
        pages: undefined,
      })),
      requiredDocs: documentTypes.map((type) => ({
        ...type,
        localName: type.name,
        manStart: false,
        hasStartTime: false,
        hasExpiryTime: false,
      })),
    }),

    updatedocument: ({ body }, session) => {
      // Looked up by name because several types share one code, such as `DOC_DRIVER`.
      const type = documentTypes.find((candidate) => candidate.name === body['name']);
      if (!type) {
        throw new Refusal(DocumentResult.invalidName);
      }
      const { documents } = account(session);
      // Each save puts the document back to waiting for approval and clears an earlier reason for
      // rejection.
      const details = {
        start: milliseconds(body['start']),
        expiry: milliseconds(body['expiry']),
        value: asText(body['value']),
        status: Approval.needsApproval,
        reason: '',
      };
      // Zero asks for a new document. Any other value, a missing one included, must belong to a
      // stored document.
      if (body['docID'] !== 0) {
        // Type, name, vehicle and pages stay as they were; the name in the body has merely been
        // checked.
        const document = Object.assign(find(session, body['docID']), details);
        return { currentDoc: { docID: document.docID, isVehicle: document.isVehicle } };
      }
      // One above the highest ID in this account. The extra 0 makes an empty list start at 1, as
      // `Math.max` of nothing is minus infinity.
      const docID = Math.max(0, ...documents.map((document) => document.docID)) + 1;
      documents.push({
        docID,
        type: type.type,
        name: type.name,
        isVehicle: type.isVehicle,
        vehicleID: type.isVehicle ? (asNumber(body['vehicleID']) ?? 0) : 0,
        pages: [],
        ...details,
      });
      return { currentDoc: { docID, isVehicle: type.isVehicle } };
    },

    uploaddocument: ({ body, origin }, session) => {
      const count = asNumber(body['pageCount']) ?? 0;
      // A missing count has become 0 and is refused here, before the document is touched.
      if (count < 1 || count > 50) {
        throw new Refusal(DocumentResult.invalidPageCount);
      }
      const document = find(session, body['docID']);
      // The new names replace the whole earlier list; pages are not appended.
      document.pages = Array.from({ length: count }, () => randomUUID());
      for (const page of document.pages) {
        // Only an address that was given out can be written to.
        world.files.set(page, { type: '', content: Buffer.alloc(0) });
      }
      return { accessKeys: document.pages.map((page) => ({ key: `${origin}/files/${page}` })) };
    },

    downloaddocument: ({ body, origin }, session) => ({
      accessKeys: find(session, body['docID']).pages.map((page) => ({
        key: `${origin}/files/${page}`,
        path: `documents/${page}`,
      })),
    }),
  };
}

const statusTexts = { 1: 'Approved', 2: 'Needs Approval', 3: 'Rejected' } as const;

/** The same documents as the administration tells of them: those of a vehicle, or without one the driver's own. */
export function documentLists(documents: readonly StoredDocument[], vehicleID = 0): Fields {
  // Taken once, so that all three lists are split at the same moment.
  const now = Date.now();
  // Driver documents are stored with vehicle 0, which is why the default lists the driver's own.
  // An approved document past its expiry reads `Expired` but stays in its list; one without expiry
  // is compared as `now < now` and so does not expire.
  const listed = (isListed: (document: StoredDocument) => boolean): Fields[] =>
    documents
      .filter((document) => document.vehicleID === vehicleID && isListed(document))
      .map(({ docID, type, name, value, status, reason, start, expiry }) => ({
        documentID: docID,
        type,
        name,
        value,
        status: status === Approval.approved && (expiry ?? now) < now ? 'Expired' : statusTexts[status],
        rejectReason: reason,
        startDate: start === null ? undefined : new Date(start).toISOString(),
        expiryDate: expiry === null ? undefined : new Date(expiry).toISOString(),
      }));
  // Each document of the vehicle lands in exactly one list. Approved ones are split by start, and
  // a missing start counts as long past.
  return {
    approvalDocs: listed(({ status }) => status !== Approval.approved),
    currentDocs: listed(({ status, start }) => status === Approval.approved && (start ?? 0) <= now),
    futureDocs: listed(({ status, start }) => status === Approval.approved && (start ?? 0) > now),
  };
}

/** The page of a document that came with the demo. */
export function samplePage(name: string): { type: string; content: Buffer } | undefined {
  // The number is the position in `documentTypes`, as in the seeded page names: `document-2` is
  // the Medical Certificate. Reordering the types changes which picture a name gives.
  const type = documentTypes.find((_, index) => name === `document-${index}`);
  if (!type) {
    return undefined;
  }
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 380" font-family="sans-serif">
<rect width="600" height="380" rx="24" fill="#dfe7ef"/><rect x="32" y="96" width="150" height="190" fill="#9fb3c8"/>
<text x="32" y="64" font-size="34">${type.name}</text><text x="210" y="140" font-size="24">Demo document</text>
</svg>`;
  return { type: 'image/svg+xml', content: Buffer.from(picture) };
}

/**
 * 1700000000 becomes 1700000000000. A missing time becomes null rather than 0, which would be a
 * date in 1970.
 */
function milliseconds(seconds: unknown): number | null {
  const number = asNumber(seconds);
  return number === undefined ? null : number * 1000;
}

/** HH:mm ddd DD/MM/YYYY. */
function dateText(time: number | null): string {
  if (time === null) {
    return '';
  }
  // Gives, for example, `09:05 Fri 01/03/2024`, in the time zone of the process.
  const date = new Date(time);
  const part = (options: Intl.DateTimeFormatOptions): string => date.toLocaleDateString('en-GB', options);
  const day = part({ day: '2-digit', month: '2-digit', year: 'numeric' });
  return `${date.toTimeString().slice(0, 5)} ${part({ weekday: 'short' })} ${day}`;
}
