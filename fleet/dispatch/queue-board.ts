import { micro, roadMetres, tripFrom, type Position, type Trip } from '../data/places.ts';
import { queueSeeds, QueueAccess, type QueueSeed } from '../data/queues.ts';
import { asNumber, type Fields } from '../values.ts';
import type { Frame } from './frame.ts';
import type { Shift } from './shifts.ts';

/** A vehicle on a queue: a signed-on driver, or one that is only simulated. */
interface Waiting {
  readonly shift?: Shift;
  readonly vehicle: string;
  readonly attributes: string;
  readonly since: number;
}

/** A job that goes to whoever bids for it first. */
interface OpenJob extends Trip {
  readonly number: number;
}

export interface Queue extends Omit<QueueSeed, 'vehicles'> {
  access: QueueAccess;
  upcomingJobs: number;
  biddableJobs: number;
  readonly waiting: Waiting[];
  readonly openJobs: OpenJob[];
}

/** How long one of a queue's upcoming jobs comes after the other, in milliseconds. */
const upcomingEvery = 12 * 60_000;

/** The fleet's queues and who waits on them, first come first served. */
export class QueueBoard {
  readonly queues: Queue[] = queueSeeds.map(({ vehicles, ...seed }) => ({
    ...seed,
    waiting: Array.from({ length: vehicles }, (_, index) =>
      simulated(seed.id * 10 + index, (vehicles - index) * 4),
    ),
    openJobs: [],
  }));
  private simulatedCount = 1000;
  private openJobCount = 0;
  /** How many biddable jobs each driver has been told of, so that only new ones count as news. */
  private readonly told = new WeakMap<Shift, Map<number, number>>();

  find(id: unknown): Queue | undefined {
    return this.queues.find((queue) => queue.id === asNumber(id));
  }

  /** The queue a driver stands on, with the position counted from 1. */
  placeOf(shift: Shift): { readonly queue: number; readonly position: number } | undefined {
    for (const queue of this.queues) {
      const index = queue.waiting.findIndex((waiting) => waiting.shift === shift);
      if (index >= 0) {
        return { queue: queue.id, position: index + 1 };
      }
    }
    return undefined;
  }

  nearest(position: Position | undefined): Queue | undefined {
    const open = this.queues.filter((queue) => queue.access & QueueAccess.bookOn);
    const distance = (queue: Queue): number =>
      position ? Math.hypot(queue.latitude - position.latitude, queue.longitude - position.longitude) : 0;
    return open.reduce<Queue | undefined>(
      (best, queue) => (best && distance(best) <= distance(queue) ? best : queue),
      undefined,
    );
  }

  /** Puts a driver on a queue, at its end or at a position that is theirs by right. */
  bookOn(shift: Shift, queue: Queue, position = Infinity): void {
    this.remove(shift);
    const index = Math.min(Math.max(position, 1) - 1, queue.waiting.length);
    queue.waiting.splice(index, 0, {
      shift,
      vehicle: `Car ${shift.vehicle.taxiNo}`,
      attributes: 'S',
      since: Date.now(),
    });
    this.tellEveryoneOn(queue);
  }

  bookOff(shift: Shift): void {
    this.remove(shift);
    shift.device.sendNow(this.positions(shift));
  }

  /** Takes a driver off without a word to them. */
  remove(shift: Shift): void {
    const queue = this.find(this.placeOf(shift)?.queue);
    if (queue) {
      queue.waiting.splice(
        queue.waiting.findIndex((waiting) => waiting.shift === shift),
        1,
      );
      this.tellEveryoneOn(queue);
    }
  }

  /** Moves every queue up by one, and has a new job come up where a bid has taken one. */
  moveUp(): void {
    for (const [index, queue] of this.queues.entries()) {
      this.serveFirst(queue);
      if (queue.biddableJobs < queueSeeds[index].biddableJobs) {
        queue.biddableJobs += 1;
      }
    }
  }

  /** Has the driver's queue move up by one if more simulated vehicles than that are before the driver. */
  bringForward(driver: Shift, most: number): boolean {
    const place = this.placeOf(driver);
    const queue = this.find(place?.queue);
    const before = queue?.waiting.slice(0, place?.position).filter(({ shift }) => !shift) ?? [];
    if (!queue || before.length <= most) {
      return false;
    }
    this.serveFirst(queue);
    return true;
  }

  /** A job goes to the first simulated vehicle of a queue, and another one joins at the end. */
  private serveFirst(queue: Queue): void {
    const first = queue.waiting.findIndex((waiting) => !waiting.shift);
    if (first >= 0) {
      queue.waiting.splice(first, 1);
      queue.waiting.push(simulated(this.simulatedCount++));
      this.tellEveryoneOn(queue);
    }
  }

  definitions(): Fields {
    return {
      QI: this.queues.map((queue) => queue.id),
      QNA: this.queues.map((queue) => queue.name),
      QLA: this.queues.map((queue) => micro(queue.latitude)),
      QLO: this.queues.map((queue) => micro(queue.longitude)),
    };
  }

  definitionsFor(shift: Shift): Frame {
    const place = this.placeOf(shift);
    const QP = this.queues.map((queue) => (queue.id === place?.queue ? place.position : 0));
    return { id: 'QDUR', body: { ...this.definitions(), QP } };
  }

  access(): Frame {
    return {
      id: 'QS',
      body: { QI: this.queues.map((queue) => queue.id), QS: this.queues.map((queue) => queue.access) },
    };
  }

  positions(shift: Shift): Frame {
    const place = this.placeOf(shift);
    return { id: 'QPR', body: { QI: [place?.queue ?? -1], QP: [place?.position ?? 0] } };
  }

  statistics(shift: Shift, ids: readonly unknown[], announceNews: boolean): Frame {
    const queues = ids.map((id) => this.find(id)).filter((queue) => queue !== undefined);
    const told = this.told.get(shift) ?? new Map<number, number>();
    const news = queues.map((queue) => announceNews && queue.biddableJobs > (told.get(queue.id) ?? 0));
    this.told.set(shift, new Map(queues.map((queue) => [queue.id, queue.biddableJobs])));
    return {
      id: 'QL',
      body: {
        QI: queues.map((queue) => queue.id),
        QT: queues.map((queue) => queue.waiting.length),
        QJ: queues.map((queue) => queue.upcomingJobs),
        QB: queues.map((queue) => queue.biddableJobs),
        QWNBJ: news,
      },
    };
  }

  /** One at every twelfth minute: each keeps its time until that has come. */
  upcomingJobs(queue: Queue): Frame {
    const next = Math.floor(Date.now() / upcomingEvery) + 1;
    const numbers = Array.from({ length: queue.upcomingJobs }, (_, index) => next + index);
    const trips = numbers.map((number) => tripFrom(queue.id, number));
    return {
      id: 'UJL',
      body: {
        QI: queue.id,
        PA: trips.map((trip) => trip.pickup.address),
        DA: trips.map((trip) => trip.destination.address),
        PTI: numbers.map((number) => clock(number * upcomingEvery)),
        DVA: numbers.map((number) => (number % 2 ? 'F' : '')),
        VHA: numbers.map((number) => (number % 3 ? 'S' : 'MPV')),
        TDM: trips.map((trip) => roadMetres(trip.pickup, trip.destination)),
      },
    };
  }

  bookedOnVehicles(queue: Queue): Frame {
    return {
      id: 'BDL',
      body: {
        QI: queue.id,
        DVN: queue.waiting.map((waiting) => waiting.shift?.driver.fullname ?? 'Driver'),
        VHN: queue.waiting.map((waiting) => waiting.vehicle),
        DVA: queue.waiting.map(() => ''),
        VHA: queue.waiting.map((waiting) => waiting.attributes),
        WOQT: queue.waiting.map(
          (waiting) => `${String(Math.floor((Date.now() - waiting.since) / 60_000))} min`,
        ),
      },
    };
  }

  biddableJobs(queue: Queue): Frame {
    const jobs = this.openJobs(queue);
    return {
      id: 'BJL',
      body: {
        JN: jobs.map((job) => job.number),
        PA: jobs.map((job) => job.pickup.address),
        DA: jobs.map((job) => job.destination.address),
        TDM: jobs.map((job) => roadMetres(job.pickup, job.destination)),
      },
    };
  }

  /** Takes the job with this number off the list; without a number the first one. */
  takeOpenJob(queue: Queue, number?: number): OpenJob | undefined {
    const job = this.openJobs(queue).find((open) => number === undefined || open.number === number);
    if (job) {
      queue.openJobs.splice(queue.openJobs.indexOf(job), 1);
      queue.biddableJobs -= 1;
    }
    return job;
  }

  /** As many as the queue is said to have. */
  private openJobs(queue: Queue): OpenJob[] {
    while (queue.openJobs.length < queue.biddableJobs) {
      const count = ++this.openJobCount;
      queue.openJobs.push({ number: 36_000 + count, ...tripFrom(queue.id, count) });
    }
    return queue.openJobs.slice(0, queue.biddableJobs);
  }

  private tellEveryoneOn(queue: Queue): void {
    for (const { shift } of queue.waiting) {
      shift?.device.sendNow(this.positions(shift));
    }
  }
}

function simulated(number: number, minutes = 0): Waiting {
  return {
    vehicle: `Car ${number}`,
    attributes: number % 3 ? 'S' : 'MPV',
    since: Date.now() - minutes * 60_000,
  };
}

/** A time of day as the control centre writes it. */
export function clock(time: number): string {
  return new Date(time).toTimeString().slice(0, 5);
}
