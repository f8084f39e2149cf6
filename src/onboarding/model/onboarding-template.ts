/** A type of document that the fleet may ask for, as its administration describes it. */
export interface OnboardingDocumentTemplate {
  /** The code of the kind of document. */
  readonly type: string;
  readonly name: string;
  readonly docMandatory?: boolean;
  readonly docValueMandatory?: boolean;
  readonly startDateMandatory?: boolean;
  readonly timeInStartDate?: boolean;
  readonly expiryDateMandatory?: boolean;
  /** The fleet watches the expiry, and so needs it as well. */
  readonly trackExpiryDefault?: boolean;
  readonly timeInExpiryDate?: boolean;
}

export enum OnboardingDocType {
  DOC_DRIVER_BADGE_NO = 'DOC_DRIVER_BADGE_NO',
  DOC_DRIVER_DRIVING_LICENCE_NO = 'DOC_DRIVER_DRIVING_LICENCE_NO',
  DOC_DRIVER_CRB_DISCLOSURE_NO = 'DOC_DRIVER_CRB_DISCLOSURE_NO',
  DOC_DRIVER_SPECIAL_DOC_NO = 'DOC_DRIVER_SPECIAL_DOC_NO',
  DOC_DRIVER_NI_NO = 'DOC_DRIVER_NI_NO',
  DOC_DRIVER_PCO_CERTIFICATE_NO = 'DOC_DRIVER_PCO_CERTIFICATE_NO',
  /** Those that the fleet makes up share a code, and only their names tell them apart. */
  DOC_DRIVER = 'DOC_DRIVER',
  PLATE_NO = 'DOC_VEHICLE_PLATE_NO',
  INSURANCE_CO = 'DOC_VEHICLE_INSURANCE_COMPANY',
  MOT = 'DOC_VEHICLE_MOT',
  TAX = 'DOC_VEHICLE_TAX',
  INSPECTION = 'DOC_VEHICLE_INSPECTION',
  DOC_VEHICLE = 'DOC_VEHICLE',
}
