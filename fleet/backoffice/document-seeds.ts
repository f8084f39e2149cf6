import { driverSeeds } from '../data/accounts.ts';
import { daysAgo } from './past-jobs.ts';

export const Approval = { approved: 1, needsApproval: 2, rejected: 3 } as const;
export type Approval = (typeof Approval)[keyof typeof Approval];

export interface StoredDocument {
  readonly docID: number;
  readonly type: string;
  readonly name: string;
  readonly isVehicle: boolean;
  readonly vehicleID: number;
  /** Epoch milliseconds. */
  start: number | null;
  expiry: number | null;
  value: string;
  status: Approval;
  reason: string;
  /** The names under which its pages are stored. */
  pages: string[];
}

/** A type of document that the fleet asks of every driver or vehicle. */
export interface DocumentType {
  /** Those that the fleet has made up share a code, DOC_DRIVER or DOC_VEHICLE. */
  readonly type: string;
  readonly name: string;
  readonly manExpiry: boolean;
  readonly isVehicle: boolean;
  readonly manValue: boolean;
}

const type = (
  isVehicle: boolean,
  code: string,
  name: string,
  { expires = true, hasNumber = true } = {},
): DocumentType => ({
  type: `DOC_${isVehicle ? 'VEHICLE' : 'DRIVER'}${code}`,
  name,
  manExpiry: expires,
  isVehicle,
  manValue: hasNumber,
});

export const documentTypes: readonly DocumentType[] = [
  type(false, '_BADGE_NO', 'Badge'),
  type(false, '_DRIVING_LICENCE_NO', 'Driving Licence'),
  type(false, '', 'Medical Certificate', { expires: false, hasNumber: false }),
  type(false, '', 'Knowledge Test', { expires: false }),
  type(true, '_MOT', 'MOT certificate'),
  type(true, '_INSURANCE_COMPANY', 'Insurance'),
  type(true, '', 'Meter Calibration', { hasNumber: false }),
];

/** What an established driver has handed in to a fleet. A newcomer has everything still to do. */
export function seedDocuments(driverUserID: number, fleetID: number): StoredDocument[] {
  const documents: StoredDocument[] = [];
  const driver = driverSeeds.find((seed) => seed.driverUserID === driverUserID);
  const membership = driver?.fleets.find((fleet) => fleet.fleetID === fleetID);
  if (!driver || !membership) {
    return documents;
  }
  const [firstName, lastName] = driver.fullname.toUpperCase().split(' ');
  const [vehicleID] = membership.vehicleIDs;
  const add = (
    name: string,
    issuedDaysAgo: number,
    years: number,
    value: string,
    status: Approval,
    reason = '',
  ): void => {
    const { type = '', isVehicle = false } = documentTypes.find((known) => known.name === name) ?? {};
    const issued = new Date(daysAgo(issuedDaysAgo));
    documents.push({
      docID: documents.length + 1,
      type,
      name,
      isVehicle,
      vehicleID: isVehicle ? vehicleID : 0,
      start: issued.getTime(),
      expiry: new Date(issued).setFullYear(issued.getFullYear() + years),
      value,
      status,
      reason,
      pages: [`document-${documentTypes.findIndex((known) => known.name === name)}`],
    });
  };
  const licence = `${lastName.slice(0, 5)} 804126 ${firstName[0]}99`;
  add('Driving Licence', 2750, 10, licence, Approval.approved);
  add('Badge', 300, 1, `B-${4100 + driverUserID}`, Approval.approved);
  add('MOT certificate', 0, 1, `4471 2093 8${vehicleID}`, Approval.needsApproval);
  // It has run out some days ago.
  add('Insurance', 377, 1, 'POL-88-1204', Approval.approved);
  if (driverUserID === 2) {
    // The app speaks up about a rejected document at the home page, so only one driver has one.
    add('Meter Calibration', 335, 1, '', Approval.rejected, 'The last page is missing');
  }
  return documents;
}
