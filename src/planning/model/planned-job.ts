import dayjs from 'dayjs';

import type { WireValue } from '../../dispatch/messages/msg';
import { toFilledText, toNumberOr0, toText, toTexts } from '../../dispatch/messages/settings';

export interface PlannedCharge {
  readonly chargeName: string;
  /** With its currency, as the fleet writes it. */
  readonly amount: string;
}

/** A job that lies ahead, as much of it as the fleet tells before the driver works it. */
export interface PlannedJob {
  /** Undefined when the fleet tells none, or none that can be read. */
  readonly pickupTime?: Date;
  readonly pickupAddress: string;
  readonly viaAddress: readonly string[];
  readonly dropoffAddress: string;
  readonly points: number;
  readonly driverEarnings: string;
  readonly driverAttributes: string;
  readonly vehicleAttributes: string;
  readonly paymentMethod: string;
  readonly driverCharges: readonly PlannedCharge[];
  readonly accFullName: string;
  readonly accShortName: string;
}

/** A job that is in the driver's diary. */
export type AdvanceJob = PlannedJob;

/** A job that drivers may claim. */
export interface SelfAllocatedJob extends PlannedJob {
  /** Goes back to the fleet as it came. */
  readonly jobID: unknown;
  readonly estimatedDuration: string;
  /** It is the driver's already. */
  readonly isPreAllocated: boolean;
}

/** What the fleet lets a driver see of such jobs. */
export interface ShownParts {
  readonly showVias: boolean;
  readonly showDropoff: boolean;
  readonly showDuration: boolean;
  readonly showPoints: boolean;
  readonly showEarnings: boolean;
  readonly showPaymentMethod: boolean;
  readonly showDriverCharges: boolean;
  readonly showAccountDetails: boolean;
}

export type PortalFields = Readonly<Record<string, unknown>>;

export function readShownParts(reply: PortalFields): ShownParts {
  const isShown = (name: keyof ShownParts) => Boolean(reply[name]);
  return {
    showVias: isShown('showVias'),
    showDropoff: isShown('showDropoff'),
    showDuration: isShown('showDuration'),
    showPoints: isShown('showPoints'),
    showEarnings: isShown('showEarnings'),
    showPaymentMethod: isShown('showPaymentMethod'),
    showDriverCharges: isShown('showDriverCharges'),
    showAccountDetails: isShown('showAccountDetails'),
  };
}

/** The jobs of a reply, each read by `read`. What is no job could not be shown, nor anything else on the screen. */
export function readJobs<Job>(jobs: unknown, read: (fields: PortalFields) => Job): Job[] {
  return fieldsOfEach(jobs).map(read);
}

export function readAdvanceJob(fields: PortalFields): AdvanceJob {
  return readPlannedJob(fields, fields['pickupTime']);
}

export function readSelfAllocatedJob(fields: PortalFields): SelfAllocatedJob {
  return {
    ...readPlannedJob(fields, fields['displayPickupTime']),
    jobID: fields['jobID'],
    estimatedDuration: text(fields['displayEstimatedDuration']),
    isPreAllocated: Boolean(fields['isPreAllocated']),
  };
}

function readPlannedJob(fields: PortalFields, pickupTime: unknown): PlannedJob {
  return {
    pickupTime: readPickupTime(pickupTime),
    pickupAddress: text(fields['displayPickupAddress']),
    viaAddress: toTexts(fields['displayViaAddress'] as WireValue).filter(Boolean),
    dropoffAddress: text(fields['displayDropoffAddress']),
    points: toNumberOr0(fields['displayDriverPoints'] as WireValue),
    driverEarnings: text(fields['displayDriverEarningsFormatted']),
    driverAttributes: joined(fields['displayDriverAttributes']),
    vehicleAttributes: joined(fields['displayVehicleAttributes']),
    paymentMethod: text(fields['displayPaymentMethod']),
    driverCharges: fieldsOfEach(fields['displayDriverCharges']).map((charge) => ({
      chargeName: text(charge['chargeName']),
      amount: text(charge['chargeAmmountFormatted']),
    })),
    accFullName: text(fields['displayAccFullName']),
    accShortName: text(fields['displayAccShortName']),
  };
}

/** Portals write "14:05 Mon 03/07/2023", the day before the month; others send a time that any parser reads. */
export function readPickupTime(value: unknown): Date | undefined {
  const written = toFilledText(value as WireValue);
  const local = written?.replace(/(\d\d:\d\d)\s[A-z]{3}\s(\d\d)\/(\d\d)\/(\d{4})/, '$4-$3-$2T$1');
  const time = dayjs(local ?? null);
  return time.isValid() ? time.toDate() : undefined;
}

function fieldsOfEach(list: unknown): PortalFields[] {
  return Array.isArray(list)
    ? list.filter((item): item is PortalFields => typeof item === 'object' && item !== null)
    : [];
}

function text(value: unknown): string {
  return toText(value as WireValue) ?? '';
}

function joined(value: unknown): string {
  return toTexts(value as WireValue)
    .filter(Boolean)
    .join(', ');
}
