/** The stretch of time that a report covers, counted in whole days from today. */
export interface DriverPortalPeriod {
  readonly type: ReportPeriod;
  readonly begin: number;
  readonly duration: number;
}

export enum ReportPeriod {
  DAY = 'day',
  WEEK = 'week',
  MONTH = 'month',
  YEAR = 'year',
}

/** Which jobs the history shows, combined by OR. */
export enum PaymentTypeFlag {
  CASH = 1,
  CCARD = 2,
  ACCOUNT = 4,
}

/** The fleet's verdict on a document. */
export enum ApprovalStatus {
  APPROVED = 1,
  NEEDS_APPROVAL = 2,
  REJECTED = 3,
}

/** Who takes the driver's card payments for the fleet. */
export enum PaymentProvider {
  ADELANTE = 0,
  STRIPE = 1,
}

/** The pages of the driver portal that switch features on. */
export enum UserCapability {
  EARNINGS = 'earnings',
  RATINGS = 'ratings',
  STATS = 'jobstats',
  UPCOMING_JOBS = 'advancejobs',
  FINANCIAL = 'financial',
  SELF_ALLOCATED_JOBS = 'selfAllocatedJobs',
  DOCUMENTS = 'documents',
}

/** What the driver portal offers this driver. */
export interface DriverCapabilities {
  readonly pages: readonly string[];
  /** Chat messages name the operator who wrote them. */
  readonly showOperator?: boolean;
  /** The publishable key for card payments to the fleet. */
  readonly stripeKey?: string;
  /** Names the driver in card payments. */
  readonly driverID?: number | string;
  readonly appLinks?: readonly { readonly label: string; readonly url: string }[];
  /** The driver, or a vehicle, may have several documents of one type. */
  readonly driverMultiDocs?: boolean;
  readonly vehicleMultiDocs?: boolean;
}

/** The driver's account with the fleet. Amounts are in pounds or euros, not in pence or cents. */
export interface FinancialRecord {
  /** What the driver owes the fleet; below 0 what the fleet owes the driver. */
  readonly balance: number;
  /** The balance without its sign, as the fleet writes it: the currency symbol comes first. */
  readonly balanceAbsStr: string;
  readonly ledgers: readonly FinancialLedgerEntry[];
  /** The stored card, if there is one, with all but its last digits as "x". */
  readonly cardNumber?: string;
  readonly cardToken?: string;
  /** The fleet takes payments of the balance from the app. */
  readonly allowPayment: boolean;
  readonly paymentMethod: PaymentProvider;
}

export interface FinancialLedgerEntry {
  readonly dateStr: string;
  readonly desc: string;
  /** Below 0 a credit to the driver. */
  readonly amount: number;
}
