import { inject, Injectable } from '@angular/core';
import {
  BehaviorSubject,
  distinctUntilChanged,
  filter,
  map,
  merge,
  Observable,
  Subject,
  Subscription,
  take,
} from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { NativeTimer } from '../platform/native-timer';
import type { QueueListItem } from '../queues/model/queue-list-item';
import { ObservableValue } from '../ui/streams';

const minute = 60_000;

/** A break that ends by itself, and then takes the driver back to the place that the queue has kept. */
export interface RunningShortBreak {
  readonly queue: QueueListItem;
  readonly minutes: number;
}

/** Keeps the time of a short break, for no longer than the driver is on one. */
@Injectable({ providedIn: 'root' })
export class ShortBreakTimerService {
  private readonly nativeTimer = inject(NativeTimer);
  private readonly warnings = new Subject<number>();
  private readonly ends = new Subject<void>();
  private readonly running = new BehaviorSubject<RunningShortBreak | null>(null);
  private timers?: Subscription;

  /** Null on a regular break, and on none. */
  readonly shortBreak: ObservableValue<RunningShortBreak | null> = this.running;
  /** Shortly before the end, with the minutes that are left. */
  readonly shortBreakNotification: Observable<number> = this.warnings;
  readonly endOfShortBreak: Observable<void> = this.ends;

  constructor() {
    // A driver who has taken a job, or gone to another queue, must not be booked on in the middle of that.
    inject(AppStateService)
      .driverStatus.pipe(
        map(({ onBreak }) => onBreak),
        distinctUntilChanged(),
        filter((onBreak) => !onBreak),
      )
      .subscribe(() => this.clearTimers());
  }

  start(shortBreak: RunningShortBreak): void {
    this.stop();
    this.running.next(shortBreak);
    const { minutes } = shortBreak;
    const left = Math.min(minutes / 2, 5);
    this.timers = merge(
      this.after(minutes - left).pipe(map(() => this.warnings.next(left))),
      this.after(minutes).pipe(map(() => this.ends.next())),
    ).subscribe();
  }

  /** The break goes on until the driver ends it. */
  stop(): void {
    this.timers?.unsubscribe();
  }

  /** The break is over or, when the control centre has moved the driver, goes on as a regular one. */
  clearTimers(): void {
    this.stop();
    this.running.next(null);
  }

  private after(minutes: number): Observable<void> {
    return this.nativeTimer.createTimer(minutes * minute, false).pipe(take(1));
  }
}
