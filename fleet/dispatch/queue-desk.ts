/*
 * Answers a driver's requests about queues and keeps the shift in step with the status that its
 * frames carry. Handlers that need one queue look it up first, then let world.queues or world.jobs
 * do the work. Apart from them, follow stores position and status, and followStatus compares the
 * new bits with the old ones to book the driver on or off. The Shift is the shared state:
 * leaveQueue writes formerPlace there, and bookOnAgain reads it later.
 */
import { QueueAccess } from '../data/queues.ts';
import { Refusal } from '../refusal.ts';
import { asList, asNumber } from '../values.ts';
import type { World } from '../world.ts';
import type { Queue } from './queue-board.ts';
import { inSinBin, type Shift } from './shifts.ts';
import { has, isBusy, StatusBit } from './status-bits.ts';
import type { Frame } from './frame.ts';
import type { Handlers } from './handler.ts';

/** Queues, bids, going home: what a driver asks the control centre between jobs. */
export function queueDesk(world: World): Handlers {
  // Throws instead of returning nothing, so the handlers can use the result unchecked.
  const queue = (id: unknown): Queue => {
    const found = world.queues.find(id);
    if (!found) {
      throw new Refusal(1, 'There is no such queue');
    }
    return found;
  };
  return {
    QLR: (shift, { body }) =>
      shift.device.answer(world.queues.statistics(shift, asList(body['QI']), body['ANBJ'] === true)),
    BON: (shift, { body }) => {
      const wanted = queue(body['QI']);
      // Without the bookOn access bit, or in the sin bin, the driver gets the plain positions as
      // the answer, not a refusal.
      if (wanted.access & QueueAccess.bookOn && !inSinBin(shift)) {
        world.queues.bookOn(shift, wanted, asNumber(body['QP']));
      } else {
        shift.device.answer(world.queues.positions(shift));
      }
    },
    BOS: (shift) => shift.device.answer(world.queues.positions(shift)),
    QDU: (shift) => shift.device.answer(world.queues.definitionsFor(shift)),
    UJLR: (shift, { body }) => shift.device.answer(world.queues.upcomingJobs(queue(body['QI']))),
    BDLR: (shift, { body }) => shift.device.answer(world.queues.bookedOnVehicles(queue(body['QI']))),
    BJLR: (shift, { body }) => shift.device.answer(world.queues.biddableJobs(queue(body['QI']))),
    AB: (shift, { body }) => {
      const wanted = queue(body['QI']);
      // Comes before takeOpenJob, so a driver who may not have the job does not take it from the
      // others.
      if (!isFree(world, shift)) {
        shift.device.answer(world.chat.broadcast('Only a driver who is free can have a job'));
        return;
      }
      const job = world.queues.takeOpenJob(wanted, asNumber(body['JN']));
      if (job) {
        world.jobs.offer(shift, 'cash', { JN: job.number, DM: 3 }, { journey: job });
      } else {
        // A phone keeps its list for a while.
        shift.device.answer(world.chat.broadcast('That job has gone to another driver'));
      }
    },
    GRQ: (shift, { body }) => {
      const minutes = asNumber(body['GHM']) ?? -1;
      delete shift.goingHomeAt;
      // Zero to just under 15 minutes is refused. A missing or negative number only clears the
      // time, while 20 stores now plus 1,200,000 ms.
      if (minutes >= 0 && minutes < 15) {
        throw new Refusal(1, 'it is less than 15 minutes away');
      }
      if (minutes >= 0) {
        shift.goingHomeAt = Date.now() + minutes * 60_000;
      }
    },
  };
}

/** Whether a job could be offered now. */
export function isFree(world: World, shift: Shift): boolean {
  return !isBusy(shift.status) && !inSinBin(shift) && !world.jobs.of(shift, 'offered', 'active');
}

/** Every frame may carry where the driver is and how things stand. */
export function follow(world: World, shift: Shift, { body }: Frame): void {
  const latitude = asNumber(body['LA']);
  const longitude = asNumber(body['LO']);
  if (latitude !== undefined && longitude !== undefined) {
    // The phone sends millionths of a degree: 51500000 becomes 51.5. With just one coordinate the
    // old position stays.
    shift.position = { latitude: latitude / 1e6, longitude: longitude / 1e6 };
  }
  const status = asNumber(body['DST']);
  if (status !== undefined) {
    followStatus(world, shift, status);
  }
}

/** Moves the driver onto or off a queue as the status bits ask. */
function followStatus(world: World, shift: Shift, status: number): void {
  const before = shift.status;
  shift.status = status;
  const wantsQueue = has(status, StatusBit.wantsBookingOn);
  // This can only clear the flag: it holds until the phone stops asking for a queue, so that a
  // stale status does not undo what the office did.
  shift.bookedOffByOffice &&= wantsQueue;
  // Both tests look for a change, not a state. From 4096 to 4104 the job bit (8) is new and the
  // driver leaves the queue; a second 4104 changes nothing.
  const stopped =
    (isBusy(status) && !isBusy(before)) || (has(before, StatusBit.wantsBookingOn) && !wantsQueue);
  if (stopped) {
    leaveQueue(world, shift);
  } else if (
    wantsQueue &&
    !isBusy(status) &&
    !shift.bookedOffByOffice &&
    !inSinBin(shift) &&
    !world.jobs.of(shift, 'active')
  ) {
    // Frames repeat the same wish, so a driver who already has a place keeps it and is not booked
    // on again.
    if (!world.queues.placeOf(shift)) {
      bookOnAgain(world, shift);
    }
    if (!world.jobs.of(shift, 'offered')) {
      world.jobs.offerNext(shift);
    }
  }
}

/** Remembers the place: it may be given back after a break or a cancelled job. */
export function leaveQueue(world: World, shift: Shift): void {
  const place = world.queues.placeOf(shift);
  if (place) {
    // Saved before booking off. Without a place nothing is written, so a second call keeps the one
    // remembered earlier.
    shift.formerPlace = place;
    world.queues.bookOff(shift);
  }
}

function bookOnAgain(world: World, shift: Shift): void {
  // The old place counts only with the wantsPromotion bit, as in 12288 (4096 + 8192). With 4096
  // alone, no position is asked for.
  const former = has(shift.status, StatusBit.wantsPromotion) ? shift.formerPlace : undefined;
  const queue = world.queues.find(former?.queue) ?? world.queues.nearest(shift.position);
  if (queue) {
    world.queues.bookOn(shift, queue, former?.position);
  }
}
