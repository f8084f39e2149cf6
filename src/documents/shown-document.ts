import type { DriverDocument } from './model/driver-document';

/** A document in the driver's words. The list hands it on to the page of the document, in memory. */
export interface ShownDocument {
  readonly document: DriverDocument;
  /** The name of its type. */
  readonly label: string;
  readonly start: string | null;
  readonly expiry: string | null;
  readonly expiresSoon: boolean;
}
