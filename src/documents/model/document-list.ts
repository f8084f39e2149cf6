import { ApprovalStatus } from '../../backoffice/model/driver-portal';
import { parseDocumentDate } from './document-date';
import { DocumentTemplate, typeLabel } from './document-template';
import { DriverDocument, hasDocumentExpired } from './driver-document';

/** A document as the driver portal lists it. */
export interface ListedDocument {
  readonly docID: number;
  readonly type: string;
  readonly name: string;
  readonly isVehicle: boolean;
  readonly vehicleID?: number;
  readonly vehicleReg?: string;
  readonly start?: string;
  readonly expiry?: string;
  readonly value?: string;
  readonly path?: string;
  readonly status: ApprovalStatus;
  readonly reason?: string;
}

/** A type of document as the driver portal lists it. */
export interface ListedType {
  readonly type: string;
  readonly name: string;
  readonly localName?: string;
  readonly manStart?: boolean;
  readonly hasStartTime?: boolean;
  readonly manExpiry?: boolean;
  readonly hasExpiryTime?: boolean;
  readonly isVehicle?: boolean;
  readonly manValue?: boolean;
}

export interface DocumentsAndTemplates {
  readonly documents: readonly DriverDocument[];
  readonly templates: readonly DocumentTemplate[];
}

export function toDriverDocument(listed: ListedDocument): DriverDocument {
  const { docID, type, name, isVehicle, start = null, expiry = null, value = '', path, status } = listed;
  return {
    docID,
    docType: type,
    name,
    vehicleID: (isVehicle && listed.vehicleID) || null,
    vehicleReg: (isVehicle && listed.vehicleReg) || null,
    start,
    expiry,
    startMoment: parseDocumentDate(start),
    expiryMoment: parseDocumentDate(expiry),
    value,
    path,
    fleetValidation: {
      docStatus: status,
      comment: (status === ApprovalStatus.REJECTED && listed.reason) || null,
    },
  };
}

export function toTemplate(listed: ListedType): DocumentTemplate {
  return {
    docTypeID: listed.type,
    docTypeName: listed.name,
    docTypeLabel: listed.localName ?? '',
    startDate: !!listed.manStart,
    startDateTime: !!listed.hasStartTime,
    expiryDate: !!listed.manExpiry,
    expiryDateTime: !!listed.hasExpiryTime,
    isVehicleDoc: !!listed.isVehicle,
    isValueMandatory: !!listed.manValue,
  };
}

/** By type, then by vehicle, then by age. Expired ones only for who wants to see them. */
export function arrangeDocuments(
  { documents, templates }: DocumentsAndTemplates,
  showExpired: boolean,
): DriverDocument[] {
  const { compare } = new Intl.Collator(undefined, { sensitivity: 'base' });
  const registration = ({ vehicleReg }: DriverDocument): string => vehicleReg ?? '';
  const time = (moment: Date | null): number => moment?.getTime() ?? -Infinity;
  const order = (one: number | string, other: number | string): number =>
    one < other ? -1 : Number(one > other);
  return documents
    .filter((document) => showExpired || !hasDocumentExpired(document))
    .sort(
      (one, other) =>
        compare(typeLabel(one, templates), typeLabel(other, templates)) ||
        order(registration(one), registration(other)) ||
        order(time(one.startMoment), time(other.startMoment)) ||
        order(time(one.expiryMoment), time(other.expiryMoment)),
    );
}
