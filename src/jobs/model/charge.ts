import { WireValue } from '../../dispatch/messages/msg';
import { toNumber, toTexts } from '../../dispatch/messages/settings';

/** How the quantity of a charge is found. The numbers are the server's. */
export enum ChargeBasis {
  /** 1, or the metered fare on the fare-meter charge. */
  FLAT_RATE = 0,
  ENTERED_BY_DRIVER = 1,
  /** A share of all the rest, added last. */
  CREDIT_CARD_SURCHARGE = 2,
  SURCHARGE = 9,
  /** Miles. */
  DEVICE_DISTANCE = 10,
  /** Minutes. */
  DEVICE_WAITING_TIME = 11,
  VOUCHER = 13,
}

/** Whose rate and rounding an amount uses. */
export enum ChargeParty {
  DRIVER = 0,
  PASSENGER = 1,
  ACCOUNT = 2,
}

export enum ChargeRounding {
  NONE = 0,
  ROUND = 1,
  CEILING = 2,
  FLOOR = 3,
}

export interface ChargeRoundingRule {
  /** The step that amounts are rounded to. */
  readonly interval: number;
  readonly type: ChargeRounding;
}

/** One priced item of a job: the fare, an extra, a surcharge. Names tell charges apart, whatever their case. */
export interface Charge {
  chargeBasis: ChargeBasis;
  name?: string;
  driverRate: number;
  passengerRate: number;
  accountRate: number;
  driverRounding?: ChargeRoundingRule;
  passengerRounding?: ChargeRoundingRule;
  accountRounding?: ChargeRoundingRule;
  /** What the driver enters; a currency symbol for money. */
  units?: string;
  /** Turns the quantity into an amount; without one the quantity is the amount. */
  formula?: string;
  /** One of the fleet's own charges, or a job's charge that stands for one. */
  isStdCharge?: boolean;

  /** Of the last calculation, as are the results; on the fare-meter charge the fare in money. */
  quantity?: number;
  driverResult?: number;
  paxResult?: number;
  accountResult?: number;

  /** The meter runs this charge. */
  isFareMeterCharge?: boolean;
  /** The meter has run this charge, so it may again. */
  isValidFMCharge?: boolean;
  /** Belongs to a tariff that is not in use, but may be later in the job. */
  isInactiveFMCharge?: boolean;
  /** What the charge was before the metered fare made it a flat rate. */
  originalChargeBasis?: ChargeBasis;
}

/** Works out what a charge comes to, and notes it on the charge. */
export interface ChargeCalculator {
  calculateCharge(charge: Charge, quantity: number, party: ChargeParty): number;
}

/** Stands between the fields of a charge and between a tariff's name and its bands. */
export const TARIFF_NAME_SEPARATOR = '¦';

/** Whether two charges or tariffs are the same by their names. What has no name is like nothing else. */
export function isSameName(a: string | null | undefined, b: string | null | undefined): boolean {
  return !!a && a.toUpperCase() === b?.toUpperCase();
}

/**
 * Writes the metered fare into a charge, which is a flat rate from here on. What the charge was before is kept, for the
 * driver may go back.
 */
export function setFare(charge: Charge, fare: number): void {
  charge.quantity = fare;
  charge.originalChargeBasis ??= charge.chargeBasis;
  charge.chargeBasis = ChargeBasis.FLAT_RATE;
  delete charge.accountRounding;
  delete charge.passengerRounding;
  delete charge.driverRounding;
}

const roundingLetters: Record<string, ChargeRounding> = {
  C: ChargeRounding.CEILING,
  R: ChargeRounding.ROUND,
  F: ChargeRounding.FLOOR,
};

function text(field: string): string | undefined {
  return field || undefined;
}

/** An interval and its letter, such as "0.5C". */
function rounding(field: string): ChargeRoundingRule | undefined {
  const [, interval, letter] = /^(\d+\.?\d*|\.\d+)([CRF])$/.exec(field) ?? [];
  return letter ? { interval: Number(interval), type: roundingLetters[letter] } : undefined;
}

/** The fields of a charge text in their order, each with its reader. */
const fieldReaders = Object.entries({
  chargeBasis: toNumber,
  name: text,
  driverRate: toNumber,
  passengerRate: toNumber,
  units: text,
  driverRounding: rounding,
  passengerRounding: rounding,
  formula: text,
  accountRate: toNumber,
  accountRounding: rounding,
} satisfies Partial<Record<keyof Charge, (field: string) => unknown>>);

/** Reads the texts in which the server describes charges. */
export const ChargeParser = {
  init(texts: WireValue, isStdCharge = false): Charge[] {
    return toTexts(texts)
      .filter((charge) => charge !== '')
      .map((charge) => ({
        ...ChargeParser.parseChargeKeys(charge.split(TARIFF_NAME_SEPARATOR)),
        ...(isStdCharge && { isStdCharge }),
      }));
  },

  /** A field that is missing or malformed stays out of the record; a missing number is 0. */
  parseChargeKeys(fields: readonly string[]): Charge {
    return Object.fromEntries(
      fieldReaders
        .map(([name, read], index) => [name, read(fields[index] ?? '')] as const)
        .filter(([, value]) => value !== undefined),
    ) as unknown as Charge;
  },
};
