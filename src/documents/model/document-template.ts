import type { DriverDocument } from './driver-document';

/** A type of document that the fleet asks for. */
export interface DocumentTemplate {
  readonly docTypeID: string;
  readonly docTypeName: string;
  /** The name in the fleet's own words; may be empty. */
  readonly docTypeLabel: string;
  /** Which dates it asks for, and whether they have a time of day. */
  readonly startDate: boolean;
  readonly startDateTime: boolean;
  readonly expiryDate: boolean;
  readonly expiryDateTime: boolean;
  readonly isVehicleDoc: boolean;
  readonly isValueMandatory?: boolean;
}

/** The codes of the types that a fleet makes up. It may have several of one code, which only their names tell apart. */
const customTypes = ['DOC_DRIVER', 'DOC_VEHICLE'];

type TypeOfDocument = Pick<DriverDocument, 'docType' | 'name'>;

export function templateOf(
  { docType, name }: TypeOfDocument,
  templates: readonly DocumentTemplate[],
): DocumentTemplate | undefined {
  return templates.find((template) =>
    customTypes.includes(docType)
      ? template.docTypeName === name && template.isVehicleDoc === (docType === 'DOC_VEHICLE')
      : template.docTypeID === docType,
  );
}

/** What the driver knows the document as, also one that the fleet no longer asks for. */
export function typeLabel(document: TypeOfDocument, templates: readonly DocumentTemplate[]): string {
  const template = templateOf(document, templates);
  return template?.docTypeLabel || template?.docTypeName || document.name;
}

/** The same for a type among others, where those that the fleet made up go by their names. */
export function templateLabel({ docTypeID, docTypeName, docTypeLabel }: DocumentTemplate): string {
  return customTypes.includes(docTypeID) ? docTypeName : docTypeLabel || docTypeName;
}

export function asksForStart({ startDate, startDateTime }: DocumentTemplate): boolean {
  return startDate || startDateTime;
}

export function asksForExpiry({ expiryDate, expiryDateTime }: DocumentTemplate): boolean {
  return expiryDate || expiryDateTime;
}
