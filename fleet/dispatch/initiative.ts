import type { World } from '../world.ts';
import type { Job } from './job-book.ts';
import type { JobKind } from './job-templates.ts';
import { isFree } from './queue-desk.ts';
import type { Shift } from './shifts.ts';
import { has, StatusBit } from './status-bits.ts';

/** What a driver gets to see in turn, and what happens to the job afterwards. */
const programme: readonly { readonly kind: JobKind; readonly then?: 'update' | 'cancel' }[] = [
  { kind: 'cash' },
  { kind: 'account', then: 'update' },
  { kind: 'card' },
  { kind: 'metered' },
  { kind: 'cash', then: 'cancel' },
  { kind: 'shared' },
  { kind: 'courier' },
  { kind: 'via' },
  { kind: 'register' },
  { kind: 'ticket' },
  { kind: 'signed' },
];

/** What the fleet does without being asked: queues move up, offers run out, and free drivers get work. */
export class Initiative {
  private readonly world: World;
  private lastMove = Date.now();
  private readonly freeSince = new WeakMap<Shift, number>();
  private readonly turns = new WeakMap<Shift, number>();
  private readonly dealtWith = new WeakSet<Job>();

  constructor(world: World) {
    this.world = world;
  }

  /** Called several times a second. */
  tick(): void {
    const { switches, jobs, queues, shifts, config } = this.world;
    const now = Date.now();
    if (switches.moveUpSeconds > 0 && now - this.lastMove >= switches.moveUpSeconds * 1000) {
      this.lastMove = now;
      queues.moveUp();
    }
    // The app answers for a driver who does not; the margin leaves it time for that.
    jobs.expire((Number(config['JOT']) || 0) + 10);
    if (switches.offers) {
      for (const shift of shifts.all) {
        this.giveWork(shift, now);
      }
    }
  }

  private giveWork(shift: Shift, now: number): void {
    const { jobs, queues, switches } = this.world;
    if (isFree(this.world, shift) && shift.device.connected && this.offerBooked(shift)) {
      return;
    }
    if (!isFree(this.world, shift) || !queues.placeOf(shift)) {
      this.freeSince.delete(shift);
      this.attend(shift, now);
      return;
    }
    const since = this.freeSince.get(shift) ?? now;
    this.freeSince.set(shift, since);
    if (shift.device.connected && now - since >= switches.offerAfterSeconds * 1000) {
      const turn = this.turns.get(shift) ?? 0;
      this.turns.set(shift, turn + 1);
      jobs.offer(shift, programme[turn % programme.length]?.kind ?? 'cash');
    }
  }

  /** While a driver works: the change or cancellation of the programme, and the next job in good time. */
  private attend(shift: Shift, now: number): void {
    const { jobs, switches } = this.world;
    const job = jobs.of(shift, 'active');
    if (!job || this.dealtWith.has(job) || now - job.changedAt < switches.offerAfterSeconds * 1000) {
      return;
    }
    const turn = this.turns.get(shift) ?? 0;
    const next = programme[(turn + programme.length - 1) % programme.length]?.then;
    if (next === 'update') {
      jobs.update(shift, job, { NB: ['The passenger waits at the side entrance'] });
    } else if (next === 'cancel' && !has(shift.status, StatusBit.passengerOnBoard)) {
      jobs.cancel(shift, job, 'The passenger has cancelled', { restorePosition: true });
    } else if (
      has(shift.status, StatusBit.passengerOnBoard) &&
      has(shift.status, StatusBit.wantsFollowOnJob)
    ) {
      if (!this.offerBooked(shift, true)) {
        jobs.offer(shift, 'cash', {}, { followOn: true });
      }
    } else {
      return;
    }
    this.dealtWith.add(job);
  }

  /** Sends the driver what is due from the diary. */
  private offerBooked(shift: Shift, followOn = false): boolean {
    const { diary, jobs, portal } = this.world;
    const booking = diary.takeDue(portal.of(shift.driver.driverUserID, shift.fleetID));
    if (booking) {
      jobs.offer(shift, booking.kind, { DM: 2 }, { followOn, journey: booking });
    }
    return booking !== undefined;
  }
}
