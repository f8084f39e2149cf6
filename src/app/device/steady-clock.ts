import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

import { AppStateService } from '../state/app-state.service';

/** A position may be that old when the phone delivers it; in milliseconds. */
const oldestFix = 60_000;

/** Gives the milliseconds since it was started. */
export interface Stopwatch {
  now(): number;
}

/**
 * Measures what lasts a while. It goes by a counter that nobody can set, and not by the phone's clock. The counter may
 * stand still while the phone sleeps: so far the clock is believed, if the times of the positions from before and after
 * bear it out.
 */
@Injectable({ providedIn: 'root' })
export class SteadyClock {
  private readonly document = inject(DOCUMENT);
  private readonly driverStatus = inject(AppStateService).driverStatus;
  private last = this.read();

  /** What the phone's clock has gained on the counter behind other apps: by a sleep, or because it was set. */
  private gained = 0;
  /** How much of that the positions have borne out. */
  private slept = 0;
  /** How far the time of the positions is ahead of the counter. */
  private lead?: number;
  /**
   * By the times that the phone's clock gave, or was to give, when they stood at 0. Each job leaves a handful, which
   * weigh next to nothing even after weeks.
   */
  private readonly stopwatches = new Map<number, Stopwatch>();

  constructor() {
    merge(this.driverStatus, fromEvent(this.document, 'visibilitychange'))
      .pipe(takeUntilDestroyed(inject(DestroyRef)))
      .subscribe(() => this.look());
  }

  /**
   * In milliseconds; only the difference of two readings means anything. It counts all that the phone may have slept, and
   * is for what costs nobody anything: rather over too early than too late.
   */
  now(): number {
    return this.look() + this.gained;
  }

  /** For what is paid by time, or what somebody would like to be over. It may stand at more than 0 already. */
  stopwatch(passed = 0): Stopwatch {
    const start = this.look() - passed;
    const { slept } = this;
    // A sleep from before the start may be borne out only after it.
    const earlier = this.gained - slept;
    return { now: () => this.look() - start + Math.max(0, this.slept - slept - earlier) };
  }

  /** The time by the phone's clock, or the one so many milliseconds ahead, for `since` and `until`. */
  stamp(ahead = 0): Date {
    const date = new Date(Date.now() + ahead);
    this.stopwatches.set(date.getTime(), this.stopwatch(-ahead));
    return date;
  }

  /**
   * How long ago the phone's clock gave this time. From the first question on, it makes no difference what the clock is
   * set to; if it was put back before that, the time counts from now.
   */
  since(time: number): number {
    return this.stopwatchAt(time, Math.max(0, Date.now() - time)).now();
  }

  /** How long it takes, in the same way, until the phone's clock gives this time; less than 0 when that is over. */
  until(time: number): number {
    return -this.stopwatchAt(time, Date.now() - time).now();
  }

  /** Takes note of when the phone has measured a position that it delivers now. */
  bearOut(measuredAt: number): void {
    const lead = measuredAt - this.look();
    const rise = lead - (this.lead ?? lead);
    this.slept = Math.min(this.gained, this.slept + Math.max(0, rise));
    // A position that comes late says nothing, unless they all have got another time.
    if (this.lead === undefined || rise > 0 || rise < -oldestFix) {
      this.lead = lead;
    }
  }

  private stopwatchAt(time: number, passed: number): Stopwatch {
    const stopwatch = this.stopwatches.get(time) ?? this.stopwatch(passed);
    this.stopwatches.set(time, stopwatch);
    return stopwatch;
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
      isAway: this.document.hidden || this.driverStatus.value.inBackground,
    };
  }
}
