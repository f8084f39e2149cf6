import type { PluginListenerHandle } from '@capacitor/core';
import { connect, defer, EMPTY, merge, Observable, onErrorResumeNextWith, takeUntil } from 'rxjs';

/** A plugin's events as a stream. A phone without the plugin has none to report. */
export function pluginEvents<T>(
  listen: (report: (event: T) => void) => Promise<PluginListenerHandle>,
): Observable<T> {
  return new Observable((subscriber) => {
    const listening = listen((event) => subscriber.next(event)).catch(() => undefined);
    return () => void listening.then((handle) => handle?.remove());
  });
}

/**
 * Lets go of whom a call has reported to, after the last report. The phone's bridge does so by itself only for listeners,
 * and in a shift there are thousands of such calls.
 */
export function release(plugin: object, call: Promise<unknown>): void {
  const { removeListener } = plugin as { removeListener(listener: object): Promise<void> };
  call.then((callbackId) => removeListener({ eventName: '', callbackId })).catch(() => undefined);
}

/** How it is now, unless that is overtaken by a change, and then every change. */
export function stateThenChanges<T>(readState: () => Promise<T>, changes: Observable<T>): Observable<T> {
  return changes.pipe(
    connect((later) => merge(later, defer(readState).pipe(onErrorResumeNextWith(EMPTY), takeUntil(later)))),
  );
}
