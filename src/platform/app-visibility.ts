import { Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { map, merge, Observable } from 'rxjs';

import { pluginEvents } from './plugin-events';

/** What the web view hears of the driver leaving the app and coming back. */
@Injectable({ providedIn: 'root' })
export class AppVisibility {
  readonly isPaused: Observable<boolean> = merge(
    pluginEvents<void>((report) => App.addListener('pause', report)).pipe(map(() => true)),
    pluginEvents<void>((report) => App.addListener('resume', report)).pipe(map(() => false)),
  );
}
