import type { Decimal } from 'decimal.js';

import type { FareMeterConfig } from '../../dispatch/model/fare-meter-config';
import { Taximeter } from './taximeter';

export enum FareMeterRunState {
  IDLE = 0,
  RUNNING = 1,
  /** Keeps its fare, for the payment. */
  STOPPED = 2,
}

/** What the driver sees of the meter. */
export interface FareMeterReading {
  readonly runState: FareMeterRunState;
  /** The app was started anew during a metered journey. What the meter had counted is gone: the driver enters the fare. */
  readonly isInterrupted: boolean;
  /** What the passenger pays so far, in the fleet's currency: the metered fare and the job's other charges. */
  readonly price: number;
  /** The name of the tariff, and of the job's charge that the meter runs. */
  readonly currChargeName: string;
  /** Metres: those that have been charged, or all, as the fleet wants it. */
  readonly distance: number;
  /** Whole seconds that have been charged. */
  readonly waitingTime: number;
  readonly isFrozen: boolean;
  readonly isInWaitingMode: boolean;

  // What the fleet and the tariff provide for
  readonly willFreeze: boolean;
  readonly canUseWaitingMode: boolean;
  readonly canUseTariffLabel: boolean;
  readonly canUseMeteredBreakdown: boolean;
}

/** A metered journey. */
export interface Trip {
  readonly meter: Taximeter;
  readonly settings: FareMeterConfig;
  chargeName: string;
  /** What the passenger pays beside the metered fare, in the fleet's currency. */
  otherCharges: Decimal;
}

export const idleReading: FareMeterReading = {
  runState: FareMeterRunState.IDLE,
  isInterrupted: false,
  price: 0,
  currChargeName: '',
  distance: 0,
  waitingTime: 0,
  isFrozen: false,
  isInWaitingMode: false,
  willFreeze: false,
  canUseWaitingMode: false,
  canUseTariffLabel: false,
  canUseMeteredBreakdown: false,
};

export function readTrip(
  { meter, settings, chargeName, otherCharges }: Trip,
  runState: FareMeterRunState,
): FareMeterReading {
  return {
    runState,
    isInterrupted: false,
    price: meter.fare.price.plus(otherCharges).toNumber(),
    currChargeName: chargeName,
    distance: settings.fareMeterDisplayTotalDistance
      ? meter.actualDistance - meter.originalActualDistance
      : meter.currentDistance,
    waitingTime: meter.currentTime,
    isFrozen: meter.isFrozen,
    isInWaitingMode: meter.isInWaitingMode,
    willFreeze: settings.fareMeterWillFreeze,
    canUseWaitingMode: meter.canUseWaitingMode,
    canUseTariffLabel: settings.fareMeterDisplayTariffLabelEnabled,
    canUseMeteredBreakdown: settings.fareMeterDisplayMeteredBreakdownEnabled,
  };
}
