import type { Fields } from '../values.ts';
import { seedDocuments, type StoredDocument } from './document-seeds.ts';
import { daysAgo } from './past-jobs.ts';

export interface LedgerEntry {
  readonly dateStr: string;
  readonly desc: string;
  /** Pounds; above 0 a debit. */
  readonly amount: number;
}

/** What a driver set up at the driver portal of a fleet. */
export interface PortalAccount {
  /** Going home, auto-bid and auto-accept. */
  properties: Record<string, Fields>;
  target?: { readonly date: Date; readonly amount: number; readonly since: number };
  /** What the driver owes the fleet, in pence; below 0 the fleet owes the driver. */
  balance: number;
  readonly ledger: LedgerEntry[];
  readonly documents: StoredDocument[];
  device?: Fields;
}

/** One account for each driver and fleet, made when it is first asked for. */
export class PortalAccounts {
  private readonly accounts = new Map<string, PortalAccount>();

  of(driverUserID: number, fleetID: number): PortalAccount {
    const key = `${driverUserID}/${fleetID}`;
    const account = this.accounts.get(key) ?? newAccount(driverUserID, fleetID);
    this.accounts.set(key, account);
    return account;
  }
}

export function ledgerEntry(ageInDays: number, desc: string, amount: number): LedgerEntry {
  return { dateStr: new Date(daysAgo(ageInDays)).toLocaleDateString('en-GB'), desc, amount };
}

function newAccount(driverUserID: number, fleetID: number): PortalAccount {
  const documents = seedDocuments(driverUserID, fleetID);
  const isNewcomer = documents.length === 0;
  return {
    properties: {
      goingHome: { isActive: false, defaultTime: 18 * 60 },
      autoBid: { isActive: false, radius: 1000, minRadius: 0, maxRadius: 5000 },
      autoAccept: { isActive: false },
    },
    balance: isNewcomer ? 0 : 2340,
    ledger: isNewcomer
      ? []
      : [
          ledgerEntry(2, 'Weekly radio fee', 45),
          ledgerEntry(4, 'Refund for a repair', -61.6),
          ledgerEntry(9, 'Weekly radio fee', 45),
          ledgerEntry(11, 'Card payment, thank you', -5),
        ],
    documents,
  };
}
