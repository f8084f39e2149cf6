import { Observable, Subject } from 'rxjs';

import type { ActiveJob } from '../../jobs/model/active-job';
import { hasSameJourney, JobIdentity } from '../../jobs/model/job-identity';
import type { JobRecord } from '../../jobs/model/job-record';
import { OrderedSubject } from './ordered-subject';
import { DriverAndFleet, isOwn } from './per-driver-and-fleet';

/** The job that the driver works on, or null. One that another driver has left on this phone counts as none. */
export class ActiveJobSubject extends OrderedSubject<ActiveJob | null> {
  private driver: DriverAndFleet | null = null;
  /** The other driver's. The phone keeps it until this one takes a job. */
  private left: ActiveJob | null = null;

  /**
   * When the held job began as a street hire without a number; null for other jobs. The server may number it while
   * a dialog still works on the record from before, which this moment then shows to be the same job. (The job's own
   * `time` can't tell: the number comes with a booked time.)
   */
  private streetHireStart: number | null = null;

  private readonly handovers = new Subject<ActiveJob | null>();
  /**
   * The held job gives way to the one given here: to the next job, to another driver's, or to none. It comes before
   * anybody hears of the new job, so that what belonged to the last one is gone by then. A job that only changes, be it
   * to another number, stays the same.
   */
  readonly handover: Observable<ActiveJob | null> = this.handovers;

  constructor() {
    super(null);
  }

  /** The job that the phone is to keep, whoever's it is. */
  get kept(): ActiveJob | null {
    return this.value ?? this.left;
  }

  /** The driver has logged in; null for one without a fleet. */
  claim(driver: DriverAndFleet | null): void {
    this.driver = driver;
    const job = this.kept;
    const isClaimed = !!job && isOwn(job, driver);
    if (job && isClaimed !== !!this.value) {
      this.left = isClaimed ? null : job;
      this.next(isClaimed ? job : null);
    } else if (isClaimed) {
      // An older version of the app did not say whose it is.
      job.owner ??= driver ?? undefined;
    }
  }

  /** Holds this job as it is, whichever was held before. */
  override next(job: ActiveJob | null): void {
    const { value } = this;
    if (job === null ? value !== null : !value || !this.holds(job)) {
      this.streetHireStart = job && job.id == null ? startOf(job) : null;
      this.handovers.next(job);
    }
    this.renew(job);
  }

  /** Holds the same job in another state. It may have another number now. */
  renew(job: ActiveJob | null): void {
    if (job) {
      job.owner ??= this.driver ?? undefined;
      this.left = null;
    }
    this.hold(job);
  }

  /** Changes the held job if it is the one that the changes were made for. */
  update(madeFor: JobIdentity, changes: JobRecord): boolean {
    if (!this.value || !this.holds(madeFor)) {
      return false;
    }
    this.hold(this.value.withChanges(changes));
    return true;
  }

  /** Whether the held job is this one, in whatever state. */
  holds(job: JobIdentity): boolean {
    return job.id == null
      ? startOf(job) === this.streetHireStart
      : !!this.value && hasSameJourney(job, this.value);
  }

  private hold(job: ActiveJob | null): void {
    for (const stop of job?.stops ?? []) {
      stop.key ??= crypto.randomUUID();
    }
    super.next(job);
  }
}

function startOf(job: JobIdentity): number {
  return job.time?.getTime() ?? 0;
}
