import { Decimal } from 'decimal.js';

import { BandCounter } from './band-counter';
import { FareBreakdown } from './fare-breakdown';
import { isSameTariff, Tariff, TariffBand } from './tariff';

/** The job's charge that the meter runs. */
export interface MeterCharge {
  readonly name: string;
  readonly passengerRate: number;
}

/** Metres from where the vehicle waits. Beyond them it is on its way again. */
const WAITING_RADIUS = 50;

/**
 * Prices one journey. There is a target for the distance and one for the time, and whenever one is passed, the
 * tariff's next fare step is charged. On a tariff with a waiting mode, only distance counts while driving and
 * only time while waiting.
 *
 * Distances are the job's, in metres; times are in seconds since the epoch; fare steps are in pence.
 */
export class Taximeter {
  readonly fare = new FareBreakdown();

  isFrozen = false;
  isInWaitingMode = false;

  /** As last read. */
  actualDistance: number;
  actualTime: number;

  /** What has been charged for. */
  currentDistance = 0;
  currentTime = 0;

  private bands: BandCounter;
  private waitingTimeBands: BandCounter | undefined;

  private targetDistance: number;
  private targetTime: number;

  private lastWaitingDistance = 0;
  private waitingTimeElapsed = 0;
  /** What the first waiting cost, charged once in a journey. */
  private firstWaitingFareStep: number | undefined;

  /** The journey was beyond the first step when its tariff changed: it won't be priced anew from its start. */
  private hasPassedFirstDistance = false;
  private hasPassedFirstTime = false;

  constructor(
    private tariff: Tariff,
    private charge: MeterCharge,
    readonly originalActualDistance: number,
    readonly originalActualTime: number,
  ) {
    this.actualDistance = originalActualDistance;
    this.actualTime = originalActualTime;
    this.bands = new BandCounter(tariff.bands);
    this.waitingTimeBands = counterFor(tariff.waitingTimeBands);
    this.targetDistance = originalActualDistance + this.distanceStep;
    this.targetTime = originalActualTime + this.timeStep;
    this.addFare(this.bands.current.fareStep);
  }

  get canUseWaitingMode(): boolean {
    return this.tariff.canUseWaitingMode;
  }

  /**
   * Takes in how far the vehicle is and what time it is, and charges one fare step at most. Gives whether another
   * is due already: then call again with the same values.
   */
  read(distance: number, time: number): boolean {
    if (this.isFrozen) {
      this.holdDistance(distance);
      this.holdTime(time);
      return false;
    }
    if (this.isInWaitingMode) {
      this.readWaiting(distance, time);
    } else if (this.canUseWaitingMode) {
      this.readDriving(distance, time);
    } else {
      this.readBoth(distance, time);
    }
    // A target that doesn't count in this mode can lie behind for good, so it must not ask for another call.
    const countsDistance = !this.isInWaitingMode;
    const countsTime = this.isInWaitingMode || !this.canUseWaitingMode;
    return (countsDistance && distance > this.targetDistance) || (countsTime && time > this.targetTime);
  }

  /** Waiting starts with a full step. Only some tariffs have a waiting mode. */
  enterWaitingMode(distance: number, time: number): void {
    if (this.canUseWaitingMode) {
      this.isInWaitingMode = true;
      this.isFrozen = false;
      this.lastWaitingDistance = distance;
      this.targetTime = time + this.timeStep;
      this.actualTime = time;
    }
  }

  /** Goes on with the job's charge as it is now, and with the job's tariff if that is another one. */
  change(charge: MeterCharge, tariff: Tariff, isChosenByDriver: boolean): void {
    const oldCharge = this.charge;
    this.charge = charge;
    this.addFare(0);
    if (isSameTariff(tariff, this.tariff) || tariff.bands.length === 0) {
      return;
    }
    const distance = this.actualDistance - this.originalActualDistance;
    const time = this.actualTime - this.originalActualTime;
    const isAtFirstBand = this.bands.isAtFirstBand;
    this.hasPassedFirstDistance ||= !isAtFirstBand || distance > this.distanceStep;
    this.hasPassedFirstTime ||= this.waitingTimeBands
      ? this.waitingTimeElapsed > 0
      : !isAtFirstBand || time > this.timeStep;

    if (this.hasPassedFirstDistance || this.hasPassedFirstTime) {
      this.continueOn(tariff, oldCharge, distance, time);
      if (!isChosenByDriver) {
        this.currentDistance = 0;
        this.currentTime = 0;
      }
    } else {
      this.startAgainOn(tariff);
    }
    this.isInWaitingMode &&= this.canUseWaitingMode;
    if (!this.waitingTimeBands && (this.hasPassedFirstDistance || this.hasPassedFirstTime)) {
      this.hasPassedFirstDistance = true;
      this.hasPassedFirstTime = true;
    }
  }

  private readWaiting(distance: number, time: number): void {
    if (this.waitingTimeBands && this.firstWaitingFareStep === undefined) {
      this.firstWaitingFareStep = this.waitingTimeBands.current.fareStep;
      this.addFare(this.firstWaitingFareStep);
    }
    if (time > this.targetTime) {
      this.countTime();
      this.addFare((this.waitingTimeBands ?? this.bands).next());
      this.setTargetTime(time);
    }
    this.actualTime = time;
    if (distance > this.lastWaitingDistance + WAITING_RADIUS) {
      this.isInWaitingMode = false;
      this.setTargetDistance(distance);
    } else {
      this.holdDistance(distance);
    }
  }

  private readDriving(distance: number, time: number): void {
    if (distance > this.targetDistance) {
      this.countDistance();
      this.addFare(this.bands.next());
      this.setTargetDistance(distance);
      this.targetTime = time + this.timeStep;
      this.actualTime = time;
    } else {
      this.actualDistance = distance;
      this.holdTime(time);
    }
  }

  /** Distance and time run side by side. The first to pass its target charges the step, and both start anew. */
  private readBoth(distance: number, time: number): void {
    const isDistanceReached = distance > this.targetDistance;
    const isTimeReached = time > this.targetTime;
    if (isDistanceReached) {
      this.countDistance();
    }
    if (isTimeReached) {
      this.countTime();
    }
    if (isDistanceReached || isTimeReached) {
      this.addFare(this.bands.next());
      this.setTargetDistance(distance);
      this.setTargetTime(time);
    }
    this.actualDistance = distance;
    this.actualTime = time;
  }

  /** Nothing has been charged but the start: the whole journey is on the new tariff. */
  private startAgainOn(tariff: Tariff): void {
    const oldTimeStep = this.timeStep;
    this.setTariff(tariff, new BandCounter(tariff.bands), counterFor(tariff.waitingTimeBands));
    this.fare.clear();
    this.firstWaitingFareStep = undefined;
    this.addFare(this.bands.current.fareStep);
    this.targetDistance = this.originalActualDistance + this.distanceStep;
    // Where only waiting counts, the time since the start of the journey is not waiting time.
    this.targetTime =
      this.isInWaitingMode && this.canUseWaitingMode
        ? this.targetTime - oldTimeStep + this.timeStep
        : this.originalActualTime + this.timeStep;
  }

  /** What has been charged stays with the old charge, and the steps under way go on in the new tariff's length. */
  private continueOn(tariff: Tariff, oldCharge: MeterCharge, distance: number, time: number): void {
    this.targetDistance -= this.distanceStep;
    this.targetTime -= this.timeStep;
    if (this.waitingTimeBands) {
      const takeBack = (fareStep: number) =>
        this.fare.add(oldCharge.name, -fareStep, oldCharge.passengerRate);
      if (!this.hasPassedFirstTime && this.firstWaitingFareStep !== undefined) {
        takeBack(this.firstWaitingFareStep);
        this.firstWaitingFareStep = undefined;
      } else if (!this.hasPassedFirstDistance) {
        takeBack(this.tariff.bands[0].fareStep);
        this.addFare(tariff.bands[0].fareStep);
      }
    }
    if (this.hasPassedFirstTime) {
      this.firstWaitingFareStep ??= 0;
    }
    const hasWaitingTime = tariff.waitingTimeBands.length > 0;
    this.setTariff(
      tariff,
      BandCounter.after(tariff.bands, distance, hasWaitingTime ? 0 : time),
      hasWaitingTime ? BandCounter.after(tariff.waitingTimeBands, 0, this.waitingTimeElapsed) : undefined,
    );
    this.targetDistance += this.distanceStep;
    this.targetTime += this.timeStep;
  }

  private setTariff(tariff: Tariff, bands: BandCounter, waitingTimeBands: BandCounter | undefined): void {
    this.tariff = tariff;
    this.bands = bands;
    this.waitingTimeBands = waitingTimeBands;
  }

  private get distanceStep(): number {
    return this.bands.current.distance;
  }

  private get timeStep(): number {
    return (this.waitingTimeBands ?? this.bands).current.time;
  }

  private addFare(pence: number): void {
    this.fare.add(this.charge.name, pence, this.charge.passengerRate);
  }

  private countDistance(): void {
    this.currentDistance += this.distanceStep;
  }

  private countTime(): void {
    this.currentTime += Math.trunc(this.timeStep);
    this.waitingTimeElapsed = new Decimal(this.waitingTimeElapsed).plus(this.timeStep).toNumber();
  }

  /** From a target that was passed, the next step is measured; else a full step starts here. */
  private setTargetDistance(distance: number): void {
    this.targetDistance = Math.min(this.targetDistance, distance) + this.distanceStep;
    this.actualDistance = distance;
  }

  private setTargetTime(time: number): void {
    this.targetTime = Math.min(this.targetTime, time) + this.timeStep;
    this.actualTime = time;
  }

  /** What is left to the next step stays the same. */
  private holdDistance(distance: number): void {
    this.targetDistance += distance - this.actualDistance;
    this.actualDistance = distance;
  }

  private holdTime(time: number): void {
    this.targetTime += time - this.actualTime;
    this.actualTime = time;
  }
}

function counterFor(bands: readonly TariffBand[]): BandCounter | undefined {
  return bands.length > 0 ? new BandCounter(bands) : undefined;
}
