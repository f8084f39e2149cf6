import { Injectable } from '@angular/core';

/** What would end a short break by itself. Whoever keeps the breaks provides it. */
@Injectable({ providedIn: 'root', useValue: { clearTimers: () => undefined } })
export abstract class ShortBreakTimers {
  abstract clearTimers(): void;
}
