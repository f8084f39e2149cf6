import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject, distinctUntilChanged, map, Observable, of, switchMap, timer } from 'rxjs';

import { SteadyClock } from '../app/device/steady-clock';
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
  /** When the break began, by the steady clock. */
  private readonly start = new BehaviorSubject<number | null>(null);

  /** Whole minutes, and null while the driver is on no break. */
  readonly onBreakMinutes: Observable<number | null> = this.start.pipe(
    switchMap((start) =>
      start === null
        ? of(null)
        : timer(0, period).pipe(map(() => Math.floor((this.clock.now() - start) / minute))),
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
      .subscribe((isOnBreak) => this.start.next(isOnBreak ? this.clock.now() : null));
  }
}
