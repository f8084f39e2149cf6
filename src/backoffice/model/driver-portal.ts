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
