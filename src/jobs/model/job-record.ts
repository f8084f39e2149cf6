import type { CardAttempt } from '../../cardterminal/model/card-attempt';
import { LocationFix } from '../../location/model/location-fix';
import { QueueBase } from '../../queues/model/queue-base';
import { Charge } from './charge';

/** How far a job has come. The steps compare by their order. */
export enum JobProgression {
  OFFER = 0,
  ACCEPTED = 1,
  ARRIVED = 2,
  /** Passenger on board. */
  POB = 3,
  PAY = 4,
  DONE = 5,
}

export enum StopOrder {
  PICKUP = 0,
  VIA = 1,
  DROPOFF = 2,
}

export enum PaymentMethod {
  CASH = 'CASH',
  CARD = 'CCARD',
  ACCOUNT = 'ACCOUNT',
}

/** How a job reached the driver. */
export enum DespatchMethod {
  /** A street hire. */
  NO_DESPATCH = 0,
  QUEUE_DESPATCH = 1,
  PREALLOCATED_JOB = 2,
  AUCTION = 3,
  OTHER = 4,
}

/** Whether a passenger of the register is there, as the server says it. */
export enum PaxRegPresence {
  UNKNOWN = 0,
  PRESENT = 1,
  NOSHOW = 2,
}

/** What the driver chose after the passenger's card was declined. */
export enum AuthFailureAction {
  NONE = 0,
  PAY_CASH = 1,
  TRY_AGAIN = 2,
}

export enum OfferType {
  JOB_OFFER = 0,
  /** A job to follow the one that the driver is on. */
  FOJ_OFFER = 1,
}

/** A passenger's entry in the passenger register. */
export interface PaxRegDetails {
  /** The passenger's account user, 0 for none. */
  uid: number;
  name?: string;
  /** Absent until it is decided. */
  isPresent?: boolean;
  absenceReason?: string;
  /** The driver has decided this, and not the control centre. */
  isDriversWord?: boolean;
  /** The driver has changed the entry and not yet confirmed it; these are the values before. */
  isDirty?: boolean;
  prevIsPresent?: boolean;
  prevAbsenceReason?: string;
  wasDriversWord?: boolean;
}

/** What the dispatch server is told at a stop, with what is only known as it happens. */
export type StopReport =
  /** A passenger was taken on in the street. */
  | { readonly kind: 'street-hire' }
  /** The street hire is to become a job like any other. */
  | { readonly kind: 'job-wanted'; readonly fareAllAvailableTariffs: boolean }
  /** An older progress that came last would set the job back, so each step keeps its own. */
  | { readonly kind: 'arrived'; readonly progress: JobProgressSnapshot }
  | {
      readonly kind: 'on-board';
      readonly progress: JobProgressSnapshot;
      readonly signData?: string;
      /** Of who signed. */
      readonly name?: string;
    }
  /** The passenger's card was declined, and the control centre is to make it a cash job. */
  | { readonly kind: 'cash-wanted' };

export interface JobStop {
  /** The phone's own mark of this stop, which it keeps through the control centre's updates. */
  key?: string;
  address?: string;
  postcode?: string;
  /** Degrees. */
  latitude?: number;
  longitude?: number;
  /** Only the queue's number until the fleet's record of that queue takes its place. */
  queue?: Pick<QueueBase, 'id'> & Partial<QueueBase>;
  /** The movement that this stop belongs to. */
  movementOrdinal: number;
  order: StopOrder;
  requiresSignatureOnPOB?: boolean;
  /** The note for this stop has not been read out yet. */
  hasNotesToBeRead?: boolean;
  /** The address is a three-word address. */
  isW3W?: boolean;
  isQueue?: boolean;
  isPaxReg?: boolean;
  /** The passenger of the register leaves here. */
  isPaxRegDropOff?: boolean;
  /** Parcels taken on and handed over. */
  countIn?: number;
  countOut?: number;
  /** The driver has counted them. */
  isCounted?: boolean;
  paxRegDetails?: PaxRegDetails;
  arrivedTime?: Date;
  /** What has not left the phone yet, oldest first. */
  unsent?: readonly StopReport[];
}

/** One booked journey. A shared job has several, worked in one run of stops. */
export interface JobMovement {
  /** The number that the journey was booked under. */
  movementJobId?: number;
  needsTicketNum: boolean;
  /** The control centre has the number of the passenger's ticket. */
  hasTicketNum?: boolean;
  isCourier: boolean;
  isPaxReg: boolean;
  /** The control centre has called it off, and not yet taken its stops out. */
  isCancelled?: boolean;
  /** Epoch milliseconds. */
  completedAt?: number;
  /** The control centre has been told to charge the card from the booking. */
  bookedCard?: BookedCardCharge;
  /** It is to be paid in another way now, while that card may still be charged. */
  isCardGivenUp?: boolean;
}

export interface BookedCardCharge {
  /** A stamp of the steady clock. */
  readonly askedAt: number;
  readonly isCharged?: boolean;
}

export interface JobPassenger {
  name?: string;
  telephoneNumber?: string;
  /** Stars. */
  rating?: number;
}

export interface JobAccount {
  accountNumber: string;
  name?: string;
  accountUser?: string;
}

export interface JobCardDetails {
  cardNumber?: string;
  expiryDate?: string;
}

/** What the card terminal has done for a passenger. */
export interface ChipAndPinDetails {
  chipPinAuthAmount: string;
  chipPinAuthText: string;
  chipPinAuthDevice: string;
  chipPinAuthAttempts: number;
  chipPinAuthSuccesses: number;
  chipPinAuthMiscFailures: number;
  chipPinAuthNetworkFailures: number;
  cardDetails?: JobCardDetails;
  /** The terminal's word for the last transaction; only "SUCCESSFUL" means paid. */
  cardAuthState?: string;
  /** The number of the attempt that has paid. */
  paidAttempt?: number;
}

/** A tariff that a job may run on: its name and its bands, with the separator between them. */
export interface FareMeterTariff {
  defaultTariff: string;
  waitingTimeTariff?: string | null;
}

/** The bands that the meter runs on, without a name. */
export interface FareMeterTariffDefinition {
  defaultTariff: string;
  waitingTimeTariff?: string | null;
}

/** How far the job has come, in the numbers that the server counts by. */
export interface JobProgressSnapshot {
  readonly id?: number;
  readonly movementJobId?: number;
  readonly progress: number;
}

/** A driver note for each stop, in the order of the stops. */
export type DriverNotes = (string | null | undefined)[];

/** What holds for all of a job. */
export interface JobDetails {
  /** Absent on a street hire until the server has numbered it. */
  id?: number;
  /** Whose job it is: the ids of the driver and of the fleet. */
  owner?: readonly [driver: number, fleet: number];
  /** Rises with each change that the server makes to the job as a whole. */
  generationId: number;
  /** Rises with each change that the server makes, be it to one journey. */
  revision: number;
  /** The frame address of the offer, to which a reject goes back. */
  origin?: string;
  despatchMethod?: DespatchMethod;
  /** The booked pickup time. */
  time?: Date;
  /** The same in the server's words. */
  displayTime?: string;
  /** In the order in which they are worked. */
  stops?: JobStop[];
  /** By movement ordinal. */
  movements?: JobMovement[];
  attributes?: string[];
  /** On a shared job one for each stop. */
  passengers?: JobPassenger[];
  driverNotes?: DriverNotes;
  isSharedJob?: boolean;
  /** The stop that the driver is driving to or working at. */
  currentDestinationIndex: number;
  jobProgression: JobProgression;
  /** The last position that counted towards the distances. */
  lastPosition?: LocationFix;
  acceptedTime?: Date;
  /** How far the phone's clock was ahead of the times of the positions as the job began, in milliseconds. */
  clockAhead?: number;
  /** A street hire. */
  isFlagDownJob: boolean;
  authFailureAction: AuthFailureAction;
  /** Of all passengers: what the card terminal was asked for and has not accounted for yet. */
  openCardAttempts?: readonly CardAttempt[];
  /** The driver has asked for a new price. */
  repriceRequested?: boolean;
  repriceOnComplete?: boolean;
  /** The server prices the job at its drop-off, for the passenger directs the driver. */
  asDirectedPricedAtPD?: boolean;
  /** The same as it stood on acceptance. */
  initialAsDirectedPricedAtPD?: boolean;
  /** The passenger has paid at the card terminal. */
  usingChipAndPinAuth?: boolean;
  /** The job runs on the fare meter even in a fleet that has it switched off. */
  umbrellaForceFareMeter?: boolean;
  fmTariffs?: FareMeterTariff[];
  /** The driver's choice among the tariffs on offer. */
  selectedTariff?: FareMeterTariff | null;
  fareMeterTariffDefinition?: FareMeterTariffDefinition | null;
  /** What the tariff picker offers. */
  availableFMTariffs?: FareMeterTariff[];
  canFareMeterTariffChangeMidJob?: boolean;
  waitForAcceptAck?: boolean;
  /** The offer came as a push notification too. */
  isPushEnabled?: boolean;
  /** A follow-on offer is accepted when its time runs out. */
  isAccOnExpEnabled?: boolean;
}

/** What each movement of a shared job has for itself. */
export interface MovementDetails {
  /** The customer is rung when the driver arrives. */
  ringbackArriveReq: boolean;
  /** The customer is sent a text when the driver arrives. */
  smsArriveReq: boolean;
  /** The driver has been told of the ring or the text. */
  isAAMsgSent: boolean;
  /** The fleet's standard charges come on top of the job's. */
  shouldUseStandardCharges: boolean;
  paymentMethod: PaymentMethod;
  accountDetails: JobAccount;
  cardDetails: JobCardDetails;
  chipAndPinDetails: ChipAndPinDetails;
  charges: Charge[];
  requiresSignature: boolean;
  /** Metres before the passenger was on board. */
  deadDistance: number;
  /** Metres with the passenger on board. */
  distance: number;
  /** Minutes at the pickups. */
  waitingTime: number;
  showFareDuringJob: boolean;
}

/** A single value on a plain job; on a shared job a list with one value for each movement. */
export type MovementSlots = {
  [Field in keyof MovementDetails]?:
    MovementDetails[Field] | null | (MovementDetails[Field] | null | undefined)[];
};

/** A job as plain data: how it is stored, and how messages and partial updates describe it. */
export type JobRecord = Partial<JobDetails> & MovementSlots;

/** One movement of a shared job, or a whole plain job, by itself. */
export interface SplitMovement {
  id?: number;
  stops?: JobStop[];
  passengers?: JobPassenger[];
  driverNotes?: DriverNotes;
  charges?: Charge[] | null;
  paymentMethod?: PaymentMethod | null;
  attributes?: string[];
  shouldUseStandardCharges: boolean;
}
