import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { interval, map, Observable, timer } from 'rxjs';

import { release } from './plugin-events';

interface NativeTimerPlugin {
  /** Reports each expiry, once or again and again. */
  startTimer(
    options: { readonly period: number; readonly repeat: boolean; readonly sequenceNumber: number },
    onExpiry: () => void,
  ): Promise<unknown>;
  cancelTimer(options: { readonly sequenceNumber: number }): Promise<void>;
  clearTimers(): Promise<void>;
}

const name = 'NativeTimerPlugin';
const plugin = registerPlugin<NativeTimerPlugin>(name);

/** Timers of the phone's native layer, which keep their time while the web view sleeps. */
@Injectable({ providedIn: 'root' })
export class NativeTimer {
  private readonly isNative = Capacitor.isPluginAvailable(name);
  private lastNumber = 1;

  constructor() {
    if (this.isNative) {
      // The native layer outlives the page: the timers of a page that was loaded anew would run on for ever.
      void plugin.clearTimers();
    }
  }

  /** Ticks every `period` ms, or once after it; each subscriber has a timer of its own, which ends with it. */
  createTimer(period: number, repeat: boolean): Observable<void> {
    if (!this.isNative) {
      return (repeat ? interval(period) : timer(period)).pipe(map(() => undefined));
    }
    return new Observable((subscriber) => {
      const sequenceNumber = ++this.lastNumber;
      const started = plugin.startTimer({ period, repeat, sequenceNumber }, () => subscriber.next());
      return () => {
        void plugin.cancelTimer({ sequenceNumber });
        release(plugin, started);
      };
    });
  }
}
