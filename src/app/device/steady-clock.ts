import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

import { AppBackgroundCoreService } from './app-background-core.service';

/** A position may be that old when the phone delivers it; in milliseconds. */
const oldestFix = 60_000;

/**
 * Measures what lasts a while. It goes by a counter that nobody can set, and not by the phone's clock. The counter may
 * stand still while the phone sleeps: so far the clock is believed, if the times of the positions from before and after
 * bear it out.
 */
@Injectable({ providedIn: 'root' })
export class SteadyClock {
  private readonly document = inject(DOCUMENT);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private last = this.read();

  /** What the phone's clock has gained on the counter behind other apps: by a sleep, or because it was set. */
  private gained = 0;
  /** How much of that is decided, and how much of it was sleep. */
  private settled = 0;
  private slept = 0;
  /** How far the time of the positions is ahead of the counter. */
  private lead?: number;
  /** Readings by the times that the phone's clock gave for them. */
  private readonly readings = new Map<number, number>();

  constructor() {
    merge(this.inBackground, fromEvent(this.document, 'visibilitychange'))
      .pipe(takeUntilDestroyed(inject(DestroyRef)))
      .subscribe(() => this.look());
  }

  /** In milliseconds. Only the difference of two readings means anything. */
  now(): number {
    return this.look() + this.slept;
  }

  /**
   * As `now`, with all that the phone may have slept: for what costs nobody anything, and is better over too early than
   * too late. The two don't mix.
   */
  latest(): number {
    return this.look() + this.gained;
  }

  /** As `now`, for the start of what is paid by time: a sleep from before it, borne out later, is no part of it. */
  start(): number {
    const now = this.now();
    this.settled = this.gained;
    return now;
  }

  /** The time by the phone's clock, at which something starts that `since` can measure. */
  stamp(): Date {
    const date = new Date();
    this.readings.set(date.getTime(), this.start());
    return date;
  }

  /**
   * How long ago the phone's clock gave this time. From the first question on, it makes no difference what the clock is
   * set to; if it was put back before that, time counts from now.
   */
  since(time: number): number {
    const reading = this.readingAt(time, Math.min(time - Date.now(), 0));
    return this.now() - reading;
  }

  /** How long it takes from now to a time that the phone's clock was to give, in the same way; less than 0 when it is over. */
  until(time: number): number {
    return this.readingAt(time, time - Date.now()) - this.now();
  }

  /** Takes note of when the phone has measured a position that it delivers now. */
  bearOut(measuredAt: number): void {
    const lead = measuredAt - this.look();
    const rise = lead - (this.lead ?? lead);
    if (rise > 0) {
      const sleep = Math.min(rise, this.gained - this.settled);
      this.slept += sleep;
      this.settled += sleep;
    }
    // One that comes late says nothing, unless the positions have got another time.
    if (this.lead === undefined || rise > 0 || rise < -oldestFix) {
      this.lead = lead;
    }
  }

  private readingAt(time: number, distance: number): number {
    const reading = this.readings.get(time) ?? this.start() + distance;
    this.readings.set(time, reading);
    return reading;
  }

  private look(): number {
    const { last } = this;
    this.last = this.read();
    const { clock, counter } = this.last;
    if (last.isAway) {
      this.gained += Math.max(0, clock - last.clock - (counter - last.counter));
    }
    return counter;
  }

  private read() {
    return {
      clock: Date.now(),
      counter: performance.now(),
      isAway: this.document.hidden || !!this.inBackground.value,
    };
  }
}
