import { ApprovalStatus } from '../../backoffice/model/driver-portal';
import type { CapturedDocument } from '../../ui/document-capture';

export enum DocumentFileType {
  IMAGE = 0,
  PDF = 1,
}

/** One page of a document, or a file of several. */
export interface DocumentFile extends CapturedDocument {
  readonly fileType: DocumentFileType;
  /** The page itself as a data address after a capture; of a stored page the address where it lies. */
  readonly filePath: string;
  /** Of a captured page, such as "image/jpeg". */
  readonly mediaType?: string;
  readonly hasADataURI?: boolean;
  /** Of a captured page, in bytes. */
  readonly fileSize?: number;
}

/** A compliance document that the fleet keeps for the driver or for a vehicle. */
export interface DriverDocument {
  /** 0 before it is stored. Drivers' and vehicles' documents are numbered each for themselves. */
  readonly docID: number;
  /** The code of its type. */
  readonly docType: string;
  /** The name of its type, which tells types of one code apart. */
  readonly name: string;
  /** Null for a driver's document, as is its registration. */
  readonly vehicleID: number | null;
  readonly vehicleReg: string | null;
  /** As the driver portal writes them; null or empty without one. */
  readonly start: string | null;
  readonly expiry: string | null;
  readonly startMoment: Date | null;
  readonly expiryMoment: Date | null;
  /** The number of the badge, licence, certificate or plate. */
  readonly value: string;
  readonly path?: string;
  readonly fleetValidation?: {
    readonly docStatus: ApprovalStatus;
    /** Why the fleet has turned it down. */
    readonly comment: string | null;
  };
}

export function isAVehicleDocument({ vehicleID }: Pick<DriverDocument, 'vehicleID'>): boolean {
  return !!vehicleID;
}

export function hasDocumentExpired(
  { expiryMoment }: Pick<DriverDocument, 'expiryMoment'>,
  now = Date.now(),
): boolean {
  return expiryMoment !== null && expiryMoment.getTime() < now;
}

/** In time to get a new one: within a month. */
export function expiresSoon(document: Pick<DriverDocument, 'expiryMoment'>): boolean {
  const month = 30 * 86_400_000;
  return !hasDocumentExpired(document) && hasDocumentExpired(document, Date.now() + month);
}

export interface DocumentStatus {
  /** The key of what the driver reads. */
  readonly text: string;
  readonly icon: string;
  readonly look: 'good' | 'bad' | 'expired' | 'open';
}

const statuses: Partial<Record<ApprovalStatus, DocumentStatus>> = {
  [ApprovalStatus.APPROVED]: {
    text: 'components.documentCapture.status.approved',
    icon: 'checked',
    look: 'good',
  },
  [ApprovalStatus.NEEDS_APPROVAL]: {
    text: 'components.documentCapture.status.needsApproval',
    icon: 'warning',
    look: 'open',
  },
  [ApprovalStatus.REJECTED]: {
    text: 'components.documentCapture.status.rejected',
    icon: 'close-circle',
    look: 'bad',
  },
};

/** Where the document stands with the fleet; once it has expired, nothing else counts. */
export function documentStatus(document: DriverDocument): DocumentStatus | undefined {
  return hasDocumentExpired(document)
    ? { text: 'components.documentCapture.status.expired', icon: 'warning', look: 'expired' }
    : document.fleetValidation && statuses[document.fleetValidation.docStatus];
}
