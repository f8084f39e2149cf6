import { inject, Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { EMPTY, fromEvent, Observable, startWith, switchMap } from 'rxjs';

import { Platform } from './platform';

interface KeepAwakePlugin {
  keepAwake(): Promise<void>;
  allowSleep(): Promise<void>;
}

const plugin = registerPlugin<KeepAwakePlugin>('KeepAwake');

/** Keeps the screen on for as long as somebody subscribes. It gives no values, and a refusal changes nothing. */
@Injectable({ providedIn: 'root' })
export class KeepAwake {
  readonly screenOn: Observable<never> = inject(Platform).isDevice ? phoneScreenOn : browserScreenOn;
}

const phoneScreenOn = new Observable<never>(() => {
  plugin.keepAwake().catch(() => undefined);
  return () => void plugin.allowSleep().catch(() => undefined);
});

const wakeLock = new Observable<never>(() => {
  const lock = navigator.wakeLock.request('screen').catch(() => undefined);
  return () => void lock.then((held) => held?.release());
});

/** A browser takes the lock away from a page that is hidden. */
const browserScreenOn = fromEvent(document, 'visibilitychange').pipe(
  startWith(null),
  switchMap(() => (document.hidden || !('wakeLock' in navigator) ? EMPTY : wakeLock)),
);
