import { Charge } from './charge';
import {
  AuthFailureAction,
  ChipAndPinDetails,
  JobAccount,
  JobCardDetails,
  JobDetails,
  JobProgression,
  JobRecord,
  JobStop,
  MovementDetails,
  MovementSlots,
  PaymentMethod,
} from './job-record';

/** The fields of the stored form in their order, and whether a shared job has a value for each movement. */
const storedFields = Object.entries({
  id: false,
  owner: false,
  generationId: false,
  revision: false,
  origin: false,
  despatchMethod: false,
  time: false,
  displayTime: false,
  stops: false,
  movements: false,
  attributes: false,
  passengers: false,
  driverNotes: false,
  isSharedJob: false,
  currentDestinationIndex: false,
  jobProgression: false,
  lastPosition: false,
  acceptedTime: false,
  clockAhead: false,
  isFlagDownJob: false,
  authFailureAction: false,
  openCardAttempts: false,
  repriceRequested: false,
  repriceOnComplete: false,
  asDirectedPricedAtPD: false,
  initialAsDirectedPricedAtPD: false,
  usingChipAndPinAuth: false,
  umbrellaForceFareMeter: false,
  fmTariffs: false,
  selectedTariff: false,
  fareMeterTariffDefinition: false,
  availableFMTariffs: false,
  ringbackArriveReq: true,
  smsArriveReq: true,
  isAAMsgSent: true,
  shouldUseStandardCharges: true,
  paymentMethod: true,
  accountDetails: true,
  cardDetails: true,
  chipAndPinDetails: true,
  charges: true,
  requiresSignature: true,
  deadDistance: true,
  distance: true,
  waitingTime: true,
  showFareDuringJob: true,
  canFareMeterTariffChangeMidJob: false,
  waitForAcceptAck: false,
  isPushEnabled: false,
  isAccOnExpEnabled: false,
} satisfies Record<keyof JobRecord, boolean>) as [keyof JobRecord, boolean][];

/** What each movement of a shared job has for itself. */
export const perMovementFields = storedFields
  .filter(([, isPerMovement]) => isPerMovement)
  .map(([field]) => field as keyof MovementDetails);

/** What the app writes for the movement that the driver is on. */
const writtenPerMovement = [
  'paymentMethod',
  'isAAMsgSent',
  'chipAndPinDetails',
  'charges',
  'deadDistance',
  'distance',
  'waitingTime',
  'showFareDuringJob',
] as const satisfies (keyof MovementDetails)[];

/** Declares the fields that the constructor copies from the record. */
const Details = Object as unknown as new () => JobDetails;

/**
 * The data of a job. What each movement of a shared job has for itself is read and written for the movement of
 * the current stop, so that whoever works on a job need not know how many journeys it carries.
 */
export abstract class JobFields extends Details {
  protected readonly slots: MovementSlots = {};

  protected constructor(record: JobRecord) {
    super();
    for (const [field, isPerMovement] of storedFields) {
      Object.assign(isPerMovement ? this.slots : this, { [field]: record[field] });
    }
    this.generationId = record.generationId ?? 0;
    this.revision = record.revision ?? 0;
    this.time = toDate(record.time);
    this.acceptedTime = toDate(record.acceptedTime);
    for (const stop of record.stops ?? []) {
      if (stop.arrivedTime) {
        stop.arrivedTime = toDate(stop.arrivedTime);
      }
    }
    this.currentDestinationIndex = record.currentDestinationIndex || 0;
    this.jobProgression = record.jobProgression || JobProgression.ACCEPTED;
    this.isFlagDownJob = record.isFlagDownJob ?? false;
    this.authFailureAction = record.authFailureAction ?? AuthFailureAction.NONE;
  }

  /** The stored form. Its lists and records are the job's own. */
  serialize(): JobRecord {
    const values: JobRecord = { ...this, ...this.slots };
    return Object.fromEntries(storedFields.map(([field]) => [field, values[field]]));
  }

  get currentStop(): JobStop | undefined {
    return this.stops?.[this.currentDestinationIndex];
  }

  get movementOrdinal(): number | undefined {
    return this.currentStop?.movementOrdinal;
  }

  get sharedJobCount(): number {
    return this.isSharedJob ? Math.max(0, ...(this.stops ?? []).map((stop) => stop.movementOrdinal)) + 1 : 1;
  }

  get ringbackArriveReq(): boolean {
    return this.read('ringbackArriveReq') ?? false;
  }

  get smsArriveReq(): boolean {
    return this.read('smsArriveReq') ?? false;
  }

  get isAAMsgSent(): boolean {
    return this.read('isAAMsgSent') ?? false;
  }
  set isAAMsgSent(value: boolean) {
    this.write('isAAMsgSent', value);
  }

  get shouldUseStandardCharges(): boolean {
    return this.read('shouldUseStandardCharges') ?? false;
  }

  get paymentMethod(): PaymentMethod | null | undefined {
    return this.read('paymentMethod');
  }
  set paymentMethod(value: PaymentMethod | null | undefined) {
    this.write('paymentMethod', value);
  }

  get accountDetails(): JobAccount | null | undefined {
    return this.read('accountDetails');
  }

  get cardDetails(): JobCardDetails | null | undefined {
    return this.read('cardDetails');
  }

  get chipAndPinDetails(): ChipAndPinDetails | null | undefined {
    return this.read('chipAndPinDetails');
  }
  set chipAndPinDetails(value: ChipAndPinDetails | null | undefined) {
    this.write('chipAndPinDetails', value);
  }

  get charges(): Charge[] | null | undefined {
    return this.read('charges');
  }
  set charges(value: Charge[] | null | undefined) {
    this.write('charges', value);
  }

  get requiresSignature(): boolean {
    return this.read('requiresSignature') ?? false;
  }

  get deadDistance(): number {
    return this.read('deadDistance') ?? 0;
  }
  set deadDistance(value: number) {
    this.write('deadDistance', value);
  }

  get distance(): number {
    return this.read('distance') ?? 0;
  }
  set distance(value: number) {
    this.write('distance', value);
  }

  get waitingTime(): number {
    return this.read('waitingTime') ?? 0;
  }
  set waitingTime(value: number) {
    this.write('waitingTime', value);
  }

  get showFareDuringJob(): boolean {
    return this.read('showFareDuringJob') ?? false;
  }
  set showFareDuringJob(value: boolean) {
    this.write('showFareDuringJob', value);
  }

  /** The stored form with changes laid over it. */
  protected recordWith(changes: JobRecord): JobRecord {
    const record = { ...this.serialize(), ...changes };
    for (const field of writtenPerMovement) {
      if (this.isSharedJob && field in changes && !isForAllMovements(field, changes[field])) {
        Object.assign(record, { [field]: this.slotWith(field, changes[field]) });
      }
    }
    return record;
  }

  protected read<Field extends keyof MovementDetails>(
    field: Field,
    ordinal = this.movementOrdinal ?? -1,
  ): MovementDetails[Field] | null | undefined {
    const slot = this.slots[field];
    if (!this.isSharedJob) {
      return slot as MovementDetails[Field];
    }
    return Array.isArray(slot) ? (slot[ordinal] as MovementDetails[Field]) : undefined;
  }

  private write<Field extends keyof MovementDetails>(
    field: Field,
    value: MovementDetails[Field] | null | undefined,
  ): void {
    Object.assign(this.slots, { [field]: this.slotWith(field, value) });
  }

  /** What a slot becomes when the current movement's value changes. The old list stays as it is. */
  private slotWith(field: keyof MovementDetails, value: unknown): unknown {
    const slot = this.slots[field];
    const ordinal = this.movementOrdinal;
    if (!this.isSharedJob) {
      return value;
    }
    if (ordinal === undefined) {
      return slot;
    }
    const values: unknown[] = Array.isArray(slot)
      ? [...slot]
      : Array.from({ length: this.sharedJobCount }, () => (typeof value === 'number' ? 0 : null));
    values[ordinal] = value;
    return values;
  }
}

/** Tells a value for each movement from the current movement's own, which for charges is a list as well. */
function isForAllMovements(field: keyof MovementDetails, value: unknown): boolean {
  if (!Array.isArray(value)) {
    return false;
  }
  return (
    field !== 'charges' || (value.length > 0 && value.every((item) => item == null || Array.isArray(item)))
  );
}

/** The stored form has times as texts. */
function toDate(time: Date | string | null | undefined): Date | undefined {
  return time instanceof Date ? time : time ? new Date(time) : undefined;
}
