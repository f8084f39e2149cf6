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

/** What the fleet asks of every driver and vehicle. */
export const documentTypes = [
  { type: 'DRVLIC', name: 'Driving Licence', manExpiry: true, isVehicle: false, manValue: true },
  { type: 'BADGE', name: 'Driver Badge', manExpiry: true, isVehicle: false, manValue: true },
  { type: 'MEDIC', name: 'Medical Certificate', manExpiry: false, isVehicle: false, manValue: false },
  { type: 'INSUR', name: 'Insurance', manExpiry: true, isVehicle: true, manValue: true },
  { type: 'VEHTST', name: 'Vehicle Test', manExpiry: true, isVehicle: true, manValue: false },
] as const;

export function seedDocuments(driverUserID: number): StoredDocument[] {
  const document = (
    docID: number,
    typeIndex: number,
    expiresInDays: number,
    value: string,
    status: Approval,
    reason = '',
  ): StoredDocument => {
    const { type, name, isVehicle } = documentTypes[typeIndex] as (typeof documentTypes)[number];
    return {
      docID,
      type,
      name,
      isVehicle,
      vehicleID: isVehicle ? 200 + driverUserID : 0,
      start: daysAgo(300),
      expiry: daysAgo(-expiresInDays),
      value,
      status,
      reason,
      pages: [`document-${type.toLowerCase()}`],
    };
  };
  return [
    document(1, 0, 900, 'MORGA 804126 A99', Approval.approved),
    document(2, 1, 64, `B-${4100 + driverUserID}`, Approval.approved),
    document(3, 3, 120, 'POL-88-1204', Approval.needsApproval),
    // The app speaks up about a rejected document at the home page, so only one driver has one.
    ...(driverUserID === 2
      ? [document(4, 4, 30, '', Approval.rejected, 'The picture is too dark to read')]
      : []),
  ];
}
