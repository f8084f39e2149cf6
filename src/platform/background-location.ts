import { inject, Injectable } from '@angular/core';
import type {
  BackgroundGeolocationPlugin,
  Location,
  WatcherOptions,
} from '@capacitor-community/background-geolocation';
import { registerPlugin } from '@capacitor/core';
import { filter, firstValueFrom, map, Observable, timeout } from 'rxjs';

import { Platform } from './platform';
import { release } from './plugin-events';

/** What the phone reports: a position or why there is none. The reports go on after a failure. */
export type BackgroundReport =
  | { readonly position: Location }
  | { readonly failure: { readonly code?: string; readonly message?: string } };

const plugin = registerPlugin<BackgroundGeolocationPlugin>('BackgroundGeolocation');

/** Where the phone is, also while another app is on the screen. A browser cannot tell. */
@Injectable({ providedIn: 'root' })
export class BackgroundLocation {
  private readonly isIos = inject(Platform).isIos;

  /** The phone shows the notice for as long as it reports. */
  watch(notice: { readonly title: string; readonly text: string }): Observable<BackgroundReport> {
    return watcher({
      backgroundTitle: notice.title,
      backgroundMessage: notice.text,
      distanceFilter: 10,
      // On Android the app explains first what it needs the position for.
      requestPermissions: this.isIos,
    });
  }

  /** One new position, which tells whether it is simulated; fails when there is none in time. */
  getCurrentPosition(timeoutMs: number): Promise<Location> {
    return firstValueFrom(
      watcher({ requestPermissions: false }).pipe(
        map((report) => {
          if ('failure' in report) {
            throw report.failure;
          }
          return report.position;
        }),
        timeout(timeoutMs),
      ),
    );
  }
}

function watcher(options: WatcherOptions): Observable<BackgroundReport> {
  return new Observable<BackgroundReport | undefined>((subscriber) => {
    const added = plugin.addWatcher(options, (position, error) =>
      subscriber.next(error ? { failure: error } : position && { position }),
    );
    added.catch((failure: Error) => subscriber.next({ failure }));
    return () => {
      added.then((id) => plugin.removeWatcher({ id })).catch(() => undefined);
      release(plugin, added);
    };
  }).pipe(filter((report) => report !== undefined));
}
