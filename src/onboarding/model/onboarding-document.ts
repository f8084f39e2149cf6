/** In the administration service's own words. */
export enum OnboardingDocumentStatus {
  NEW = 'New',
  PENDING = 'Needs Approval',
  APPROVED = 'Approved',
  EXPIRED = 'Expired',
  REJECTED = 'Rejected',
}

/** A driver's or vehicle's document. */
export interface OnboardingDocument {
  readonly documentID: number;
  /** The code of the kind of document. */
  readonly type: string;
  readonly name: string;
  readonly value?: string;
  readonly status: OnboardingDocumentStatus;
  readonly rejectReason?: string;
  /** ISO 8601. */
  readonly startDate?: string;
  /** ISO 8601. */
  readonly expiryDate?: string;
}

/** The documents of a driver or a vehicle by where they stand; each list may be left out. */
export interface DocumentLists {
  readonly approvalDocs?: readonly OnboardingDocument[];
  readonly currentDocs?: readonly OnboardingDocument[];
  readonly futureDocs?: readonly OnboardingDocument[];
}
