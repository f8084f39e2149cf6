import { Charge, ChargeCalculator, ChargeParty, isSameName } from './charge';
import type { JobConfig } from './job-config';
import { JobDisplayHelpers } from './job-display-helpers';
import {
  BookedCardCharge,
  JobMovement,
  JobProgression,
  JobProgressSnapshot,
  JobRecord,
  PaymentMethod,
  SplitMovement,
  StopOrder,
} from './job-record';
import { MeteredJob } from './metered-job';
import { formatMoney } from './money';

export * from './job-record';

/** The job that the driver works on, or an offer of one. */
export class ActiveJob extends MeteredJob {
  /** Makes a job of what a message, a caller or the storage gives. Its lists and records become the job's own. */
  static init(record: JobRecord): ActiveJob {
    return new ActiveJob(record);
  }

  /** A job that shares nothing with this one, as if it had been stored and read back. */
  copy(): ActiveJob {
    return new ActiveJob(JSON.parse(JSON.stringify(this.serialize())) as JobRecord);
  }

  /**
   * This job with some of its fields changed. All others keep their very objects: somebody may be working on a
   * stop while another part of the app counts the distance. On a shared job, a single value of what each
   * movement has for itself changes the current movement alone.
   */
  withChanges(changes: JobRecord): ActiveJob {
    return new ActiveJob(this.recordWith(changes));
  }

  /** The current movement by itself. */
  get currentMovement(): SplitMovement {
    return this.splitSharedJob()[this.isSharedJob ? (this.movementOrdinal ?? 0) : 0];
  }

  get movementJobId(): number | undefined {
    return this.bookedMovement?.movementJobId;
  }

  get isCourier(): boolean {
    return this.bookedMovement?.isCourier ?? false;
  }

  get isPaxReg(): boolean {
    return this.bookedMovement?.isPaxReg ?? false;
  }

  get bookedCard(): BookedCardCharge | undefined {
    return this.bookedMovement?.bookedCard;
  }

  /** The movements, with something new about the current one. */
  movementsWith(changes: Partial<JobMovement>): JobMovement[] | undefined {
    return this.movements?.map((movement) =>
      movement === this.bookedMovement ? { ...movement, ...changes } : movement,
    );
  }

  get isAttributesAvailable(): boolean {
    return !!this.attributes?.length;
  }

  /** The job's driver note when there is just one. */
  get allDriverNotes(): string | undefined {
    const notes = (this.driverNotes ?? []).filter((note) => note?.trim());
    return notes.length === 1 ? (notes[0] ?? undefined) : undefined;
  }

  /** The note for the current stop, quoted. */
  get currentDriverNotes(): string | undefined {
    const notes = this.driverNotes ?? [];
    const index = this.currentDestinationIndex;
    const note = index < notes.length ? notes[index] : this.allDriverNotes;
    return note?.trim() ? `"${note}"` : undefined;
  }

  /**
   * The progress that the server is told: twice the number of stops done, and one more while the driver stands
   * at the next. On a shared job only the stops of the movement being served count; once the passenger is on
   * board that is the movement of the stop before the current one.
   */
  get progress(): JobProgressSnapshot {
    const index = this.currentDestinationIndex;
    const stops = this.stops ?? [];
    let done = index;
    let movementJobId: number | undefined;
    if (this.isSharedJob) {
      const served = stops[this.jobProgression >= JobProgression.POB && index > 0 ? index - 1 : index];
      const ordinal = served?.movementOrdinal;
      movementJobId = this.movements?.[ordinal ?? -1]?.movementJobId;
      done = stops.slice(0, index).filter((stop) => stop.movementOrdinal === ordinal).length;
    }
    const progress =
      this.jobProgression === JobProgression.ARRIVED
        ? 2 * done + 1
        : this.jobProgression >= JobProgression.POB
          ? 2 * done
          : 0;
    return { id: this.id, movementJobId, progress };
  }

  /** Where the progression button leads. */
  get nextJobState(): JobProgression | undefined {
    switch (this.jobProgression) {
      case JobProgression.ACCEPTED:
        return JobProgression.ARRIVED;
      case JobProgression.ARRIVED:
        return JobProgression.POB;
      case JobProgression.POB:
        return this.currentStop && this.currentStop.order !== StopOrder.DROPOFF
          ? JobProgression.ARRIVED
          : JobProgression.PAY;
      case JobProgression.PAY: {
        if (this.bookedMovement && !this.bookedMovement.completedAt) {
          return JobProgression.PAY;
        }
        const next = this.currentDestinationIndex + 1;
        if (this.isOverFrom(next)) {
          return JobProgression.DONE;
        }
        return this.stops?.[next].order === StopOrder.DROPOFF ? JobProgression.POB : JobProgression.ACCEPTED;
      }
      default:
        return undefined;
    }
  }

  /** Whether nobody comes from that stop on: there is none, or the control centre has called off all whose they are. */
  isOverFrom(index: number): boolean {
    const toCome = this.stops?.slice(index) ?? [];
    return toCome.every(({ movementOrdinal }) => this.movements?.[movementOrdinal]?.isCancelled);
  }

  /** The movements one by one; a plain job is its own only movement. */
  splitSharedJob(): SplitMovement[] {
    const { stops, passengers, driverNotes, attributes } = this;
    if (!this.isSharedJob) {
      return [
        {
          id: this.id,
          stops,
          passengers,
          driverNotes,
          charges: this.charges,
          paymentMethod: this.paymentMethod,
          shouldUseStandardCharges: this.shouldUseStandardCharges,
        },
      ];
    }
    return Array.from({ length: this.sharedJobCount }, (_, ordinal) => {
      const isOfMovement = (_item: unknown, index: number) => stops?.[index]?.movementOrdinal === ordinal;
      return {
        id: this.movements?.[ordinal]?.movementJobId,
        stops: stops?.filter(isOfMovement),
        passengers: passengers?.filter(isOfMovement),
        driverNotes: driverNotes?.filter(isOfMovement),
        charges: this.read('charges', ordinal),
        paymentMethod: this.read('paymentMethod', ordinal),
        attributes,
        shouldUseStandardCharges: this.read('shouldUseStandardCharges', ordinal) ?? false,
      };
    });
  }

  /** A copy that has the given charges too. One that the job already has by its name is not added again. */
  copyWithAddedCharges(...lists: (readonly Charge[] | null | undefined)[]): ActiveJob {
    const job = this.copy();
    const own = job.charges ?? [];
    const added = lists.flatMap((list) => list ?? []);
    for (const charge of own) {
      const standard = added.find(({ name }) => isSameName(name, charge.name));
      charge.isStdCharge = standard?.isStdCharge ?? charge.isStdCharge;
    }
    const missing = added.filter(({ name }) => !own.some((charge) => isSameName(charge.name, name)));
    job.charges = [...own, ...missing.map((charge) => ({ ...charge }))];
    return job;
  }

  /** Decides whether the price is worked out again at the end of the job. */
  calcRepriceOnComplete(isRepriceRequested: boolean): void {
    this.repriceOnComplete = isRepriceRequested ? this.asDirectedPricedAtPD : this.hasAsDirectedDropoff();
  }

  /** Whether the passenger gives the destination on the way. */
  hasAsDirectedDropoff(): boolean {
    return (
      !!this.stops &&
      JobDisplayHelpers.hasAnAsDirectedStop(this.stops.filter((stop) => stop.order === StopOrder.DROPOFF))
    );
  }

  /** What a charge comes to for the passenger, in brackets; empty when it is nothing, or not known yet. */
  getChargeDriverValue(
    calculator: ChargeCalculator,
    charge: Charge,
    currencySymbol: string,
    locale: string,
  ): string {
    if (this.initialAsDirectedPricedAtPD && this.hasAsDirectedDropoff()) {
      return '';
    }
    // The calculation writes its result onto the charge, and showing an amount must not change the job.
    const amount = calculator.calculateCharge({ ...charge }, 0, ChargeParty.PASSENGER);
    return amount ? `(${formatMoney(amount, currencySymbol, locale)})` : '';
  }

  /** Whether the driver's notes list any charges. */
  isChargesAvailable(config: JobConfig): boolean {
    const isHidden = config.hideCreditCardAccountCharges && this.paymentMethod === PaymentMethod.CARD;
    return !isHidden && JobDisplayHelpers.getJobChargesForDriverNotes(this, config).length > 0;
  }

  /** Whether the driver is asked after the job how the passenger was: only passengers who have a rating get one. */
  isPassengerToRate(config: JobConfig): boolean {
    return config.reqCustomerRating && !this.isSharedJob && this.passengers?.at(0)?.rating != null;
  }

  private get bookedMovement(): JobMovement | undefined {
    return this.movements?.[this.movementOrdinal ?? -1];
  }
}

/** Whether a stored job can be taken up again. */
export function isActiveJobWithStop(job: ActiveJob | null | undefined): job is ActiveJob {
  return !!job?.currentStop;
}
