import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';

interface AnalyticsPlugin {
  enable(): Promise<void>;
  trackEvent(options: {
    readonly name: string;
    readonly properties: Readonly<Record<string, string>>;
  }): Promise<void>;
}

const name = 'AnalyticsPlugin';
const plugin = registerPlugin<AnalyticsPlugin>(name);

/** Counts what happens in the app, over all drivers. A browser counts nothing. */
@Injectable({ providedIn: 'root' })
export class Analytics {
  private readonly isNative = Capacitor.isPluginAvailable(name);
  private enabled?: Promise<void>;

  /** Nothing waits for this or hears of its failure: an event that is not counted harms nobody. */
  trackEvent(event: string, properties: Readonly<Record<string, string>> = {}): void {
    if (this.isNative) {
      this.enabled ??= plugin.enable();
      this.enabled.then(() => plugin.trackEvent({ name: event, properties })).catch(() => undefined);
    }
  }
}
