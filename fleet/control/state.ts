/*
 * Builds a plain snapshot of the running fleet for the control operations. `stateOf` walks the
 * shifts, jobs, queues and accounts of the current world and adds the link mode and the
 * disturbances still waiting. `summaryOf` does the part for one job, and the operations that
 * offer, update or cancel a job return its result too. Switches, config and job fields are handed
 * on without a copy, so the receiver must not write to them.
 */
import { recoveryCode, smsCode } from '../backoffice/driver-management.ts';
import type { Position } from '../data/places.ts';
import { type Job, type JobState } from '../dispatch/job-book.ts';
import { describeStatus } from '../dispatch/status-bits.ts';
import { asNumber, type Fields } from '../values.ts';
import type { Switches, World } from '../world.ts';
import type { Disturbance, Interference, LinkMode } from './interference.ts';
import type { Journal } from './journal.ts';

/** What the control address works on; the world is a new one after a reset. */
export interface Controlled {
  /**
   * Read it through this object on each call, as the operations do; a reference kept across a
   * reset points at the old world.
   */
  readonly world: World;
  readonly journal: Journal;
  readonly interference: Interference;
  reset(): void;
}

export interface ShiftState {
  readonly device: string;
  readonly connected: boolean;
  readonly driver: string;
  readonly phone: string;
  readonly registration: string;
  /** The status bits that are set, by name. */
  readonly status: readonly string[];
  readonly position?: Position;
  readonly queue?: { readonly queue: number; readonly position: number };
  /**
   * Worked out at the moment of the snapshot: ten minutes given at 12:00 read true until 12:10,
   * and an end time of 0 reads false.
   */
  readonly inSinBin: boolean;
  /**
   * The active job; jobs in other states show up in the fleet's job list alone.
   */
  readonly job?: number;
}

export interface JobSummary {
  readonly number: number;
  readonly kind: Job['kind'];
  readonly state: JobState;
  readonly generation: number;
  /** The stop that the vehicle is at or heads for, from 0. */
  readonly stop: number;
  readonly atStop: boolean;
  readonly fields: Fields;
}

export interface FleetState {
  readonly link: LinkMode;
  readonly switches: Switches;
  readonly shifts: readonly ShiftState[];
  readonly jobs: readonly JobSummary[];
  readonly queues: readonly { id: number; name: string; waiting: readonly string[] }[];
  /**
   * `fleets` is a count: a driver with three memberships shows 3.
   */
  readonly drivers: readonly { name: string; phone: string; password: string; fleets: number }[];
  /** What to type where the app asks for a code. */
  readonly codes: Readonly<Record<'sms' | 'recovery' | 'invite' | 'lockDown', string>>;
  /**
   * `times` is what is left: asked for three times and met once, it shows 2.
   */
  readonly disturbances: readonly Disturbance[];
  readonly config: Fields;
}

/**
 * Also passed straight to `map`, so a second parameter would receive the index. The generation
 * comes from the wire field `JG`, or is 0 when that yields no number.
 */
export function summaryOf(job: Job): JobSummary {
  const { number, kind, state, stop, atStop, fields } = job;
  return { number, kind, state, generation: asNumber(fields['JG']) ?? 0, stop, atStop, fields };
}

export function stateOf({ world, interference }: Controlled): FleetState {
  const { shifts, jobs, queues, accounts } = world;
  return {
    link: interference.link,
    switches: world.switches,
    shifts: shifts.all.map((shift) => {
      return {
        device: shift.device.id,
        connected: shift.device.connected,
        driver: shift.driver.fullname,
        phone: shift.driver.phone,
        registration: shift.vehicle.registration,
        status: describeStatus(shift.status),
        inSinBin: shift.sinBinUntil > Date.now(),
        position: shift.position,
        queue: queues.placeOf(shift),
        job: jobs.of(shift, 'active')?.number,
      };
    }),
    jobs: jobs.jobs.map(summaryOf),
    queues: queues.queues.map(({ id, name, waiting }) => ({
      id,
      name,
      waiting: waiting.map(({ vehicle }) => vehicle),
    })),
    drivers: accounts.drivers.map(({ fullname, phone, password, fleets }) => ({
      name: fullname,
      phone,
      password,
      fleets: fleets.length,
    })),
    codes: {
      sms: smsCode,
      recovery: recoveryCode,
      invite: accounts.fleets[0]?.inviteCode ?? '',
      lockDown: accounts.fleets[0]?.lockDownCode ?? '',
    },
    disturbances: interference.waiting,
    config: world.config,
  };
}
