import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';

/** A position may be that old when the phone delivers it; in milliseconds. */
const oldestFix = 60_000;

/** Nobody works with a clock that is wrong by days, but some phones take the times of the satellites for years ago. */
const day = 86_400_000;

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
  private readonly deviceStore = inject(DeviceStoreService);
  private last = this.read();

  /** What the phone's clock has gained on the counter behind other apps: by a sleep, or because it was set. */
  private gained = 0;
  /** How much of that the positions have borne out. */
  private slept = 0;
  /** How far the time of the positions is ahead of the counter. */
  private lead?: number;
  /** By the stamps and deadlines at which they stand at 0. Each job leaves a handful, which weigh next to nothing. */
  private readonly stopwatches = new Map<number, Stopwatch>();

  private readonly launchedAt = Date.now();
  private readonly sinceLaunch = this.stopwatch();
  /** How far the phone's clock was ahead of the times of the positions: at the launch, and at the last one. */
  private aheadAtLaunch?: number;
  private ahead?: number;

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

  /** The time by the phone's clock, had nobody set that since the job began; for `since`. */
  stamp(): Date {
    const date = new Date(Date.now() - this.setBy(this.ahead));
    this.stopwatches.set(date.getTime(), this.stopwatch());
    return date;
  }

  /**
   * How long ago a stamp was taken, be it before the app was started anew. What the phone's clock was set to meanwhile
   * makes no difference, unless that was before the launch and there are no positions to tell.
   */
  since(stamp: number): number {
    const launchedAt = this.launchedAt - this.setBy(this.aheadAtLaunch);
    return this.stopwatches.get(stamp)?.now() ?? Math.max(0, launchedAt - stamp) + this.sinceLaunch.now();
  }

  /** What the phone's clock is to give in so many milliseconds, for `until`. */
  deadline(ahead: number): number {
    const time = Date.now() + ahead;
    this.stopwatches.set(time, this.stopwatch(-ahead));
    return time;
  }

  /**
   * How long it takes until the phone's clock gives this time; less than 0 when that is over. From the first question on,
   * it makes no difference what the clock is set to.
   */
  until(time: number): number {
    const stopwatch = this.stopwatches.get(time) ?? this.stopwatch(Date.now() - time);
    this.stopwatches.set(time, stopwatch);
    return -stopwatch.now();
  }

  /** Takes note of when the phone has measured a position that it delivers now. */
  bearOut(measuredAt: number): void {
    const counter = this.look();
    const lead = measuredAt - counter;
    const rise = lead - (this.lead ?? lead);
    this.slept = Math.min(this.gained, this.slept + Math.max(0, rise));
    // A position that comes late says nothing, unless they all have got another time.
    if (this.lead === undefined || rise > 0 || rise < -oldestFix) {
      this.lead = lead;
    }
    const now = counter + this.lead;
    this.ahead = Date.now() - now;
    const clock = this.launchedAt + this.sinceLaunch.now();
    // An old position makes it seem further ahead, and the first may be one. Once somebody has set it, all may follow that.
    if (this.aheadAtLaunch === undefined || Math.abs(Date.now() - clock) < oldestFix) {
      this.aheadAtLaunch = Math.min(this.aheadAtLaunch ?? Infinity, clock - now);
    }
    const job = this.deviceStore.activeJob.value;
    if (job && job.clockAhead === undefined) {
      this.deviceStore.updateActiveJob(job, { clockAhead: this.ahead });
    }
  }

  /** By how much somebody has set the phone's clock since the job began, if that is so far ahead of the positions now. */
  private setBy(ahead: number | undefined): number {
    const change = (ahead ?? NaN) - (this.deviceStore.activeJob.value?.clockAhead ?? NaN);
    return Math.abs(change) > oldestFix && Math.abs(change) < day ? change : 0;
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
