import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { fromEvent, merge } from 'rxjs';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AppBackgroundCoreService } from './app-background-core.service';

/**
 * Measures time for what is paid by it. While the app is on the screen, it goes by a counter that nobody can set, and not
 * by the phone's clock. The counter may stand still while the phone sleeps, so that time is the clock's.
 */
@Injectable({ providedIn: 'root' })
export class SteadyClock {
  private readonly document = inject(DOCUMENT);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private time = Date.now();
  private last = this.read();

  constructor() {
    merge(this.inBackground, fromEvent(this.document, 'visibilitychange'))
      .pipe(takeUntilDestroyed(inject(DestroyRef)))
      .subscribe(() => this.now());
  }

  /** In milliseconds. Only the difference of two readings means anything. */
  now(): number {
    const { last } = this;
    this.last = this.read();
    const counted = this.last.counter - last.counter;
    this.time += last.isAway ? Math.max(counted, this.last.clock - last.clock) : counted;
    return this.time;
  }

  private read() {
    return {
      clock: Date.now(),
      counter: performance.now(),
      isAway: this.document.hidden || !!this.inBackground.value,
    };
  }
}
