import { places, type Place } from '../data/places.ts';
import { Refusal } from '../refusal.ts';
import { asList, asNumber, asText, type Fields } from '../values.ts';
import { jobFields, ordinalOf, streetHireFields, type JobKind, type Journey } from './job-templates.ts';
import type { Shift } from './shifts.ts';

/**
 * `next` is an accepted follow-on job that waits for the present one to end; `lost` is a job that the phone
 * no longer knows.
 */
export type JobState =
  'offered' | 'next' | 'active' | 'completed' | 'cancelled' | 'rejected' | 'expired' | 'lost';

export interface Job {
  readonly number: number;
  readonly kind: JobKind | 'streetHire';
  readonly driverUserID: number;
  readonly followOn: boolean;
  /** The job as the driver was told last, by wire keys. */
  fields: Fields;
  state: JobState;
  /** When it was offered, accepted or ended. */
  changedAt: number;
  /** The stop that the vehicle is at or heads for, counted from 0 within the journey. */
  stop: number;
  atStop: boolean;
  /** What each journey that is done brought the driver, in pence, by its number. A plain job is one journey. */
  readonly earnings: Map<number, number>;
  isWaitAndReturn: boolean;
}

/** Errors that the app knows by number. */
export const JobError = {
  general: 1,
  isWaitAndReturn: 20,
  isPrepaid: 21,
  outOfSync: 22,
  registerSize: 24,
  registerUser: 25,
} as const;

/** The fleet's jobs and how far each has come. */
export class JobBook {
  readonly jobs: Job[] = [];
  private nextNumber = 37_001;

  find(number: unknown): Job | undefined {
    return this.jobs.findLast((job) => job.number === asNumber(number));
  }

  /** The newest job of a driver in one of these states. */
  of(shift: Shift, ...states: JobState[]): Job | undefined {
    return this.jobs.findLast(
      (job) => job.driverUserID === shift.driver.driverUserID && states.includes(job.state),
    );
  }

  /** Offers a job; the changes are laid over the fields of its kind. */
  offer(
    shift: Shift,
    kind: JobKind,
    changes: Fields = {},
    { followOn = false, journey }: { followOn?: boolean; journey?: Journey } = {},
  ): Job {
    const number = asNumber(changes['JN']) ?? this.takeNumber();
    const fields = { ...jobFields(kind, number, journey), ...changes, JN: number };
    const job = this.add(shift, kind, fields, followOn);
    this.sendOffer(shift, job);
    return job;
  }

  /** Sends the offer that is still open again, to a phone that may have missed it. Who is on a job gets no other. */
  remind(shift: Shift): void {
    const job = this.of(shift, 'offered');
    if (job && (job.followOn || !this.of(shift, 'active'))) {
      this.sendOffer(shift, job);
    }
  }

  accept(shift: Shift, number: unknown): Job {
    const job = this.ownedBy(shift, number);
    if (job?.state === 'offered') {
      const present = this.of(shift, 'active');
      if (present && !job.followOn) {
        // The phone has one at a time.
        setState(present, 'lost');
      }
      setState(job, job.followOn ? 'next' : 'active');
    }
    // An acceptance that is sent again, because its answer got lost, is as good as the first.
    if (job?.state !== 'next' && job?.state !== 'active') {
      throw new Refusal(JobError.general, 'The job is no longer available');
    }
    return job;
  }

  /** A driver may also have accepted the job, and then have had to take another one. */
  reject(shift: Shift, number: unknown): void {
    const job = this.ownedBy(shift, number);
    if (job?.state === 'offered' || job?.state === 'next' || job?.state === 'active') {
      setState(job, 'rejected');
    }
  }

  /** An accepted follow-on job is offered as a job of its own once the driver is free. */
  offerNext(shift: Shift): void {
    const job = this.of(shift, 'next');
    if (job) {
      const next = { ...job, followOn: false, fields: { ...job.fields, DM: 2, OWF: true } };
      this.jobs.splice(this.jobs.indexOf(job), 1, next);
      setState(next, 'offered');
      this.sendOffer(shift, next);
    }
  }

  /** `JP` counts the steps of a journey: odd at a stop, even on the way to the next. */
  progress(shift: Shift, body: Fields): void {
    const job = this.active(shift, body['JN']);
    const step = asNumber(body['JP']) ?? 0;
    job.atStop = step % 2 === 1;
    job.stop = Math.floor(step / 2);
  }

  /** Ends a journey, and with the last one the job. */
  complete(shift: Shift, body: Fields): Job {
    const ended = this.ownedBy(shift, body['JN']);
    if (ended?.state === 'completed') {
      // Sent again, because the answer got lost.
      return ended;
    }
    const job = this.active(shift, body['JN']);
    job.earnings.set(asNumber(body['MI']) ?? job.number, earningsOf(job.fields, body));
    if (journeysOf(job).every((journey) => job.earnings.has(journey))) {
      setState(job, 'completed');
    }
    return job;
  }

  /** Tells the driver of changes; only what has a higher generation counts. */
  update(shift: Shift, job: Job, changes: Fields): void {
    job.fields = { ...job.fields, ...changes, JG: (asNumber(job.fields['JG']) ?? 1) + 1 };
    shift.device.send({ id: 'JU', body: job.fields });
  }

  /** Takes a job away, or counts it as completed; `restorePosition` gives the driver's queue place back. */
  cancel(
    shift: Shift,
    job: Job,
    reason: string,
    { completed = false, restorePosition = false }: { completed?: boolean; restorePosition?: boolean } = {},
  ): void {
    setState(job, completed ? 'completed' : 'cancelled');
    shift.device.send({
      id: 'JC',
      body: { JN: job.number, REA: reason, CIS: completed, RQP: restorePosition },
    });
  }

  createFromStreetHire(shift: Shift, allTariffs: boolean): Job {
    const { latitude, longitude } = shift.position ?? (places[0] as Place);
    const where: Place = { address: 'Street hire', postcode: '', latitude, longitude, queue: 0 };
    const number = this.takeNumber();
    const job = this.add(shift, 'streetHire', streetHireFields(number, where, allTariffs), false);
    setState(job, 'active');
    job.stop = 1;
    shift.device.send({ id: 'JU', body: job.fields });
    return job;
  }

  active(shift: Shift, number: unknown): Job {
    const job = this.ownedBy(shift, number);
    if (job?.state !== 'active') {
      // The phone missed the end of the job, or the fleet its acceptance: the driver would work on for nobody.
      shift.device.answer({ id: 'JC', body: { JN: number, REA: 'The job is no longer yours' } });
      // Nor is it offered again to whom it was just taken from.
      this.reject(shift, number);
      throw new Refusal(JobError.general, 'This is not your job');
    }
    return job;
  }

  /** Offers that nobody answered are gone after a while. */
  expire(afterSeconds: number): void {
    for (const job of this.jobs) {
      if (job.state === 'offered' && Date.now() - job.changedAt > afterSeconds * 1000) {
        setState(job, 'expired');
      }
    }
  }

  ownedBy(shift: Shift, number: unknown): Job | undefined {
    const job = this.find(number);
    return job?.driverUserID === shift.driver.driverUserID ? job : undefined;
  }

  private add(shift: Shift, kind: Job['kind'], fields: Fields, followOn: boolean): Job {
    const job: Job = {
      number: asNumber(fields['JN']) ?? 0,
      kind,
      driverUserID: shift.driver.driverUserID,
      followOn,
      fields,
      state: 'offered',
      changedAt: Date.now(),
      stop: 0,
      atStop: false,
      earnings: new Map(),
      isWaitAndReturn: false,
    };
    this.jobs.push(job);
    return job;
  }

  /** A number, and two more for the journeys that a shared job is made of. */
  private takeNumber(): number {
    const number = this.nextNumber;
    this.nextNumber += 3;
    return number;
  }

  private sendOffer(shift: Shift, job: Job): void {
    const id = job.followOn ? 'FOJOFR' : 'J';
    shift.device.sendNow({ id, body: job.fields, address: offerAddress(job) });
  }
}

/** What the rejection of an offer must carry in front, so that it finds its offer. */
export function offerAddress(job: Job): string {
  return `T${job.number}`;
}

/** What the job has brought the driver so far, in pence. */
export function earned({ earnings }: Job): number {
  return [...earnings.values()].reduce((total, pence) => total + pence, 0);
}

/** By their numbers. */
export function journeysOf({ number, fields }: Job): number[] {
  return asList(fields['MI'] ?? number).map(Number);
}

export function setState(job: Job, state: JobState): void {
  job.state = state;
  job.changedAt = Date.now();
}

/** Each charge of a journey at the driver's rate: a fixed one once, one that was entered or measured by its quantity. */
export function earningsOf(fields: Fields, { MI, CH, QY }: Fields = {}): number {
  const names = asList(CH).map(asText);
  const quantities = asList(QY).map(asNumber);
  // A blank stands between the charges of two journeys.
  const journeys = asList(fields['CG']).map(asText).join('\n').split(/^ $/m);
  const pounds = (journeys[ordinalOf(fields, MI)] ?? '')
    .split('\n')
    .map((charge) => charge.split('¦'))
    .reduce((sum, [basis, name = '', driverRate]) => {
      const quantity = basis === '0' ? 1 : (quantities[names.indexOf(name)] ?? 0);
      return sum + quantity * Number(driverRate ?? 0);
    }, 0);
  return Math.round(pounds * 100);
}
