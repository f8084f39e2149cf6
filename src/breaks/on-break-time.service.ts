import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject, distinctUntilChanged, map, Observable, of, switchMap, timer } from 'rxjs';

import { SteadyClock, Stopwatch } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { isOnJob } from '../app/state/driver-state';

const minute = 60_000;
const period = 10_000;

/** The break clock. It starts anew when a job has come between. */
@Injectable({ providedIn: 'root' })
export class OnBreakTimeService {
  private readonly driverStatus = inject(AppStateService).driverStatus;
  private readonly clock = inject(SteadyClock);
  private readonly destroyed = inject(DestroyRef);
  /** Runs from the beginning of the break. */
  private readonly stopwatch = new BehaviorSubject<Stopwatch | null>(null);

  /** Whole minutes, and null while the driver is on no break. */
  readonly onBreakMinutes: Observable<number | null> = this.stopwatch.pipe(
    switchMap((stopwatch) =>
      stopwatch ? timer(0, period).pipe(map(() => Math.floor(stopwatch.now() / minute))) : of(null),
    ),
    distinctUntilChanged(),
  );

  /** From launch on, because a break may begin before anybody looks at the clock. */
  onReady(): void {
    this.driverStatus
      .pipe(
        map((status) => status.onBreak && !isOnJob(status)),
        distinctUntilChanged(),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe((isOnBreak) => this.stopwatch.next(isOnBreak ? this.clock.stopwatch() : null));
  }
}
