import type { PortalAccount } from '../backoffice/portal-accounts.ts';
import { tripFrom, type Trip } from '../data/places.ts';
import { queueSeeds } from '../data/queues.ts';
import type { JobKind } from './job-templates.ts';

/** A job that a passenger has booked ahead. */
export interface Booking extends Trip {
  readonly number: number;
  readonly kind: JobKind;
  /** Epoch milliseconds. */
  readonly pickupTime: number;
}

const minute = 60_000;
/** From one booking to the next. */
const interval = 15 * minute;
/** Of the first one: their numbers are higher than those of all other jobs. */
const beginning = Date.UTC(2025, 0);
/** How long before the pick-up a job goes out to a driver. */
const lead = 10 * minute;
/** More than a screen of the app has room for. */
const listed = 54;
const kinds: readonly JobKind[] = ['account', 'card', 'via', 'courier'];

/**
 * The jobs that are booked ahead, one for each quarter of an hour. They come from the time alone: each keeps its own, and
 * there are always some to come.
 */
export class Diary {
  /** Whose they are, by their numbers. What nobody has claimed goes to somebody else when its time has come. */
  private readonly holders = new Map<number, PortalAccount>();

  /** What a driver may claim, or has. */
  openTo(driver: PortalAccount): Booking[] {
    return bookings().filter(({ number }) => (this.holders.get(number) ?? driver) === driver);
  }

  has(driver: PortalAccount, { number }: Booking): boolean {
    return this.holders.get(number) === driver;
  }

  /** Whether the driver gets it. */
  claim(driver: PortalAccount, number: unknown): boolean {
    const wanted = bookings().find((booking) => booking.number === number);
    if (!wanted || this.holders.has(wanted.number)) {
      return false;
    }
    this.holders.set(wanted.number, driver);
    return true;
  }

  /** What a driver has. The control centre sees to it that this is never nothing. */
  of(driver: PortalAccount): Booking[] {
    const isAhead = ({ pickupTime }: Booking): boolean => pickupTime > Date.now();
    if (!this.claimed(driver).some(isAhead)) {
      // The very next one might be gone before the driver has seen it.
      this.claim(driver, this.openTo(driver)[1]?.number);
    }
    return this.claimed(driver).filter(isAhead);
  }

  /** Takes what the driver has out of the diary once no more time than that is left until the pick-up. Gives the last. */
  takeDue(driver: PortalAccount, timeLeft = lead): Booking | undefined {
    const due = this.claimed(driver).filter(({ pickupTime }) => pickupTime <= Date.now() + timeLeft);
    due.forEach(({ number }) => this.holders.delete(number));
    return due.at(-1);
  }

  private claimed(driver: PortalAccount): Booking[] {
    return [...this.holders]
      .filter(([, holder]) => holder === driver)
      .map(([number]) => bookingOf(number))
      .toSorted((one, other) => one.pickupTime - other.pickupTime);
  }
}

/** Those that are not due yet. */
function bookings(): Booking[] {
  const next = Math.floor((Date.now() + lead - beginning) / interval) + 1;
  return Array.from({ length: listed }, (_, index) => bookingOf(next + index));
}

function bookingOf(number: number): Booking {
  const queue = queueSeeds[number % queueSeeds.length];
  return {
    number,
    kind: kinds[number % kinds.length],
    pickupTime: beginning + number * interval,
    ...tripFrom(queue.id, Math.floor(number / queueSeeds.length)),
  };
}
