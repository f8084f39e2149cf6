import { tripFrom } from '../data/places.ts';
import { asNumber } from '../values.ts';
import type { World } from '../world.ts';
import type { Job } from './job-book.ts';
import type { JobKind } from './job-templates.ts';
import { clock } from './queue-board.ts';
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

/** How long it takes until each of those before a driver has got a job, in milliseconds. */
const paceMs = 1200;

/** What the fleet does without being asked: queues move up, offers run out, and free drivers get work. */
export class Initiative {
  private readonly world: World;
  private lastMove = Date.now();
  private readonly freeSince = new WeakMap<Shift, number>();
  private readonly turns = new WeakMap<Shift, number>();
  /** What is still to happen to jobs under way. */
  private readonly plans = new WeakMap<Job, 'update' | 'cancel'>();
  /** Those that the next job was offered during. */
  private readonly followed = new WeakSet<Job>();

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
        this.giveAway(shift);
        this.giveWork(shift, now);
      }
    }
  }

  /** A planned job whose driver is not free by the pick-up time goes to somebody else. */
  private giveAway(shift: Shift): void {
    const { chat, diary, portal } = this.world;
    const missed = diary.takeDue(portal.of(shift.driver.driverUserID, shift.fleetID), 0);
    if (missed) {
      const time = clock(missed.pickupTime);
      shift.device.send(chat.broadcast(`Your job at ${time} has gone to another driver`));
    }
  }

  private giveWork(shift: Shift, now: number): void {
    const { jobs, queues, switches } = this.world;
    const place = queues.placeOf(shift);
    const isConnected = shift.device.connected;
    if (!isFree(this.world, shift)) {
      this.freeSince.delete(shift);
      this.attend(shift, now);
      return;
    }
    if ((isConnected && this.offerBooked(shift)) || !place) {
      this.freeSince.delete(shift);
      return;
    }
    const since = this.freeSince.get(shift) ?? now;
    this.freeSince.set(shift, since);
    const wait = Math.max(0, since + switches.offerAfterSeconds * 1000 - now);
    // Those before the driver get their jobs first.
    if (!queues.bringForward(shift, wait / paceMs) && wait === 0 && isConnected) {
      const turn = this.turns.get(shift) ?? 0;
      this.turns.set(shift, turn + 1);
      const { kind, then } = programme[turn % programme.length];
      const job = jobs.offer(shift, kind, {}, { journey: tripFrom(place.queue, turn) });
      if (then) {
        this.plans.set(job, then);
      }
    }
  }

  /** While a driver works: the change or cancellation of the programme, and the next job in good time. */
  private attend(shift: Shift, now: number): void {
    const { jobs, switches } = this.world;
    const job = jobs.of(shift, 'active');
    if (!job || now - job.changedAt < switches.offerAfterSeconds * 1000) {
      return;
    }
    if (has(shift.status, StatusBit.passengerOnBoard)) {
      if (has(shift.status, StatusBit.wantsFollowOnJob) && !this.followed.has(job)) {
        this.followed.add(job);
        this.offerFollowOn(shift, job);
      }
      return;
    }
    const then = this.plans.get(job);
    this.plans.delete(job);
    if (then === 'update') {
      jobs.update(shift, job, { NB: ['The passenger waits across the road', ''] });
    } else if (then === 'cancel') {
      jobs.cancel(shift, job, 'The passenger has cancelled', { restorePosition: true });
    }
  }

  /** What is due from the diary, or a job that begins where and when the present one ends. */
  private offerFollowOn(shift: Shift, { fields, number }: Job): void {
    const end = asNumber(fields['QI']);
    if (!this.offerBooked(shift, true)) {
      const journey = {
        ...(end === undefined ? {} : tripFrom(end, number)),
        pickupTime: Date.now() + 20 * 60_000,
      };
      this.world.jobs.offer(shift, 'cash', {}, { followOn: true, journey });
    }
  }

  /** Sends the driver what is due from the diary. */
  private offerBooked(shift: Shift, followOn = false): boolean {
    const { diary, jobs, portal } = this.world;
    const booking = diary.takeDue(portal.of(shift.driver.driverUserID, shift.fleetID));
    if (booking) {
      jobs.offer(shift, booking.kind, { JN: booking.number, DM: 2 }, { followOn, journey: booking });
    }
    return booking !== undefined;
  }
}
