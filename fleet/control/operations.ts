import { smsCode } from '../backoffice/driver-management.ts';
import type { Driver, Vehicle } from '../data/accounts.ts';
import { describeStatus } from '../dispatch/status-bits.ts';
import { type Job, type JobState } from '../dispatch/job-book.ts';
import type { JobKind } from '../dispatch/job-templates.ts';
import type { Queue } from '../dispatch/queue-board.ts';
import { leaveQueue } from '../dispatch/queue-desk.ts';
import type { Position, Shift } from '../dispatch/shifts.ts';
import { sendConfig, signOffByOffice } from '../dispatch/sign-on-desk.ts';
import { Refusal } from '../refusal.ts';
import { asNumber, type Fields } from '../values.ts';
import type { Switches, World } from '../world.ts';
import type { Disturbance, Interference, LinkMode } from './interference.ts';
import type { Journal, JournalEntry, JournalMatch } from './journal.ts';

/**
 * Whom an operation is for: a phone number or a device id. Left out, it is the driver who signed on last, which
 * is all that most tests need.
 */
export interface Recipient {
  readonly to?: string;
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
  readonly inSinBin: boolean;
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
  readonly drivers: readonly { name: string; phone: string; password: string; fleets: number }[];
  /** What to type where the app asks for a code. */
  readonly codes: { readonly sms: string; readonly invite: string; readonly lockDown: string };
  readonly disturbances: readonly Disturbance[];
  readonly config: Fields;
}

/** What the control address works on; the world is a new one after a reset. */
export interface Controlled {
  readonly world: World;
  readonly journal: Journal;
  readonly interference: Interference;
  reset(): void;
}

/** Everything that tests and people can make the fleet do; the name is the last part of the address. */
export function createOperations(fleet: Controlled) {
  const shiftOf = ({ to }: Recipient): Shift => {
    const { shifts, accounts } = fleet.world;
    const shift =
      to === undefined
        ? shifts.all.at(-1)
        : (shifts.onDevice(to) ?? shifts.all.find(({ driver }) => driver === accounts.driverByLogin(to)));
    return shift ?? fail(to === undefined ? 'Nobody is signed on' : `${to} is not signed on`);
  };
  const jobOf = (number: number | undefined): { job: Job; shift: Shift } => {
    const { jobs, shifts } = fleet.world;
    const job = number === undefined ? jobs.jobs.at(-1) : jobs.find(number);
    const shift = shifts.all.find(({ driver }) => driver.driverUserID === job?.driverUserID);
    return job && shift ? { job, shift } : fail('There is no such job, or its driver is not signed on');
  };
  const queueOf = (id: number): Queue => fleet.world.queues.find(id) ?? fail(`There is no queue ${id}`);
  const driverOf = (phone: string): Driver =>
    fleet.world.accounts.driverByLogin(phone) ?? fail(`There is no driver ${phone}`);

  return {
    // Looking on.
    state: (): FleetState => stateOf(fleet),
    journal: (match: JournalMatch): JournalEntry[] => fleet.journal.list(match),
    /** The first entry that matches, now or within the time; null when there is none. */
    wait: async ({ match, timeoutMs }: { match: JournalMatch; timeoutMs: number }) =>
      (await fleet.journal.first(match, timeoutMs)) ?? null,

    // Speaking as the dispatch server.
    /** Any frame, to one phone or to every phone that is connected. */
    send: ({ id, body, address, to }: Recipient & { id: string; body?: Fields; address?: string }) => {
      const frame = { id, body: body ?? {}, ...(address === undefined ? {} : { address }) };
      const devices =
        to === undefined
          ? fleet.world.allDevices.filter((device) => device.connected)
          : [fleet.world.shifts.onDevice(to)?.device ?? shiftOf({ to }).device];
      for (const device of devices) {
        device.answer(frame);
      }
      return { sent: devices.length };
    },
    offer: ({
      kind = 'cash',
      changes = {},
      followOn = false,
      to,
    }: Recipient & { kind?: JobKind; changes?: Fields; followOn?: boolean }): JobSummary =>
      summaryOf(
        fleet.world.jobs.offer(shiftOf({ ...(to === undefined ? {} : { to }) }), kind, changes, { followOn }),
      ),
    /** Changes a job and raises its generation; the last job when none is named. */
    update: ({ job: number, changes }: { job?: number; changes: Fields }): JobSummary => {
      const { job, shift } = jobOf(number);
      fleet.world.jobs.update(shift, job, changes);
      return summaryOf(job);
    },
    cancel: ({
      job: number,
      reason = 'The passenger has cancelled',
      ...options
    }: {
      job?: number;
      reason?: string;
      completed?: boolean;
      restorePosition?: boolean;
    }): JobSummary => {
      const { job, shift } = jobOf(number);
      fleet.world.jobs.cancel(shift, job, reason, options);
      return summaryOf(job);
    },
    broadcast: ({ text }: { text: string }) => {
      const message = fleet.world.chat.broadcast(text);
      for (const shift of fleet.world.shifts.all) {
        shift.device.send(message);
      }
      return {};
    },
    /** A chat message from the control centre, with answers to choose from when it is a question. */
    chat: ({ text, options = [], to }: Recipient & { text: string; options?: readonly string[] }) => {
      const driver = to === undefined ? shiftOf({}).driver : driverOf(to);
      const { chatID } = fleet.world.chat.fromOffice(driver.driverUserID, text, options);
      fleet.world.shifts.ofDriver(driver)?.device.send({ id: 'NCM', body: {} });
      return { chatID };
    },
    bookOn: ({
      queue,
      position,
      reason = '',
      to,
    }: Recipient & { queue: number; position?: number; reason?: string }) => {
      const shift = shiftOf({ ...(to === undefined ? {} : { to }) });
      fleet.world.queues.bookOn(shift, queueOf(queue), position);
      const place = fleet.world.queues.placeOf(shift);
      shift.device.send({ id: 'CBON', body: { QI: queue, QP: place?.position, REA: reason } });
      return {};
    },
    bookOff: ({ reason = '', ...recipient }: Recipient & { reason?: string }) => {
      const shift = shiftOf(recipient);
      // The command comes first: the app tells the driver only of a queue that it still shows.
      shift.device.send({ id: 'CBO', body: { REA: reason } });
      shift.bookedOffByOffice = true;
      leaveQueue(fleet.world, shift);
      return {};
    },
    /** Into the sin bin for so many minutes, or out of it with 0. */
    sinBin: ({ minutes, reason = '', ...recipient }: Recipient & { minutes: number; reason?: string }) => {
      const shift = shiftOf(recipient);
      shift.sinBinUntil = minutes > 0 ? Date.now() + minutes * 60_000 : 0;
      shift.device.send({ id: 'CSB', body: { SBM: minutes, REA: reason } });
      return {};
    },
    signOff: ({
      reason = '',
      cancelJob = false,
      ...recipient
    }: Recipient & { reason?: string; cancelJob?: boolean }) => {
      signOffByOffice(shiftOf(recipient), reason, cancelJob);
      return {};
    },
    moveUp: () => {
      fleet.world.queues.moveUp();
      return {};
    },

    // Getting in the way.
    disturb: (disturbance: Disturbance) => {
      fleet.interference.disturb(disturbance);
      return {};
    },
    link: ({ mode, forMs }: { mode: LinkMode; forMs?: number }) => {
      fleet.interference.setLink(mode, forMs);
      if (mode === 'down') {
        dropAll(fleet.world);
      }
      return {};
    },
    /** Cuts the dispatch link of one phone, or of all; they may connect again at once. */
    drop: ({ to }: Recipient) => {
      if (to === undefined) {
        dropAll(fleet.world);
      } else {
        shiftOf({ to }).device.drop();
      }
      return {};
    },

    // Changing what the fleet is.
    /** Settings by wire keys, null taking one away; with `push` whoever is signed on gets them now. */
    configure: ({ settings, push = false }: { settings: Fields; push?: boolean }) => {
      const merged = Object.entries({ ...fleet.world.config, ...settings });
      fleet.world.config = Object.fromEntries(merged.filter(([, value]) => value !== null));
      for (const shift of push ? fleet.world.shifts.all : []) {
        sendConfig(fleet.world, shift);
      }
      return {};
    },
    switches: (changes: Partial<Switches>): Switches => Object.assign(fleet.world.switches, changes),
    driver: ({ phone, changes }: { phone: string; changes: Partial<Omit<Driver, 'driverUserID'>> }): Driver =>
      Object.assign(driverOf(phone), changes),
    vehicle: ({ registration, changes }: { registration: string; changes: Partial<Vehicle> }): Vehicle =>
      Object.assign(
        fleet.world.accounts.vehicles.find((vehicle) => vehicle.registration === registration) ??
          fail(`There is no vehicle ${registration}`),
        changes,
      ),
    queue: ({ id, changes }: { id: number; changes: Partial<Omit<Queue, 'waiting'>> }) => {
      Object.assign(queueOf(id), changes);
      for (const { device } of fleet.world.shifts.all) {
        device.sendNow(fleet.world.queues.access());
      }
      return {};
    },
    /** Back to the start: data, jobs, faults and journal. */
    reset: () => {
      fleet.reset();
      return {};
    },
  };
}

export type Operations = ReturnType<typeof createOperations>;

function dropAll(world: World): void {
  for (const device of world.allDevices) {
    device.drop();
  }
}

function fail(text: string): never {
  throw new Refusal(400, text);
}

function summaryOf(job: Job): JobSummary {
  const { number, kind, state, stop, atStop, fields } = job;
  return { number, kind, state, generation: asNumber(fields['JG']) ?? 0, stop, atStop, fields };
}

function stateOf({ world, interference }: Controlled): FleetState {
  const { shifts, jobs, queues, accounts } = world;
  return {
    link: interference.link,
    switches: world.switches,
    shifts: shifts.all.map((shift) => {
      const queue = queues.placeOf(shift);
      const job = jobs.of(shift, 'active');
      return {
        device: shift.device.id,
        connected: shift.device.connected,
        driver: shift.driver.fullname,
        phone: shift.driver.phone,
        registration: shift.vehicle.registration,
        status: describeStatus(shift.status),
        inSinBin: shift.sinBinUntil > Date.now(),
        ...(shift.position ? { position: shift.position } : {}),
        ...(queue ? { queue } : {}),
        ...(job ? { job: job.number } : {}),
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
      invite: accounts.fleets[0]?.inviteCode ?? '',
      lockDown: accounts.fleets[0]?.lockDownCode ?? '',
    },
    disturbances: interference.waiting,
    config: world.config,
  };
}
