import type { Driver, Vehicle } from '../data/accounts.ts';
import { setState, type Job } from '../dispatch/job-book.ts';
import type { JobKind } from '../dispatch/job-templates.ts';
import type { Queue } from '../dispatch/queue-board.ts';
import { leaveQueue } from '../dispatch/queue-desk.ts';
import type { Shift } from '../dispatch/shifts.ts';
import { sendConfig, signOffByOffice } from '../dispatch/sign-on-desk.ts';
import { Refusal } from '../refusal.ts';
import type { Fields } from '../values.ts';
import type { Switches, World } from '../world.ts';
import type { Disturbance, LinkMode } from './interference.ts';
import type { JournalEntry, JournalMatch } from './journal.ts';
import { stateOf, summaryOf, type Controlled, type FleetState, type JobSummary } from './state.ts';

/**
 * Whom an operation is for: a phone number or a device id. Left out, it is the driver who signed on last, which
 * is all that most tests need.
 */
export interface Recipient {
  readonly to?: string;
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
  /** The job with this number; without one the job under way, else the last one. */
  const jobOf = (number: number | undefined): { job: Job; shift: Shift } => {
    const { jobs, shifts } = fleet.world;
    const present = jobs.jobs.findLast(({ state }) => state === 'active') ?? jobs.jobs.at(-1);
    const job = number === undefined ? present : jobs.find(number);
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
      const frame = { id, body: body ?? {}, address };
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
      summaryOf(fleet.world.jobs.offer(shiftOf({ to }), kind, changes, { followOn })),
    /** Changes a job and raises its generation. */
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
      const shift = shiftOf({ to });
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
      const shift = shiftOf(recipient);
      const job = cancelJob && fleet.world.jobs.of(shift, 'active');
      if (job) {
        setState(job, 'cancelled');
      }
      signOffByOffice(shift, reason, cancelJob);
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
