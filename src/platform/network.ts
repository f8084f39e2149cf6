import { Injectable } from '@angular/core';
import { ConnectionStatus, Network as NetworkPlugin } from '@capacitor/network';
import { map, Observable } from 'rxjs';

import { pluginEvents } from './plugin-events';

/** The phone's own connection, whatever becomes of the app's link over it. */
@Injectable({ providedIn: 'root' })
export class Network {
  /** Each change. Behind another app, Android tells of none: what was true before may not be true any more. */
  readonly isConnected: Observable<boolean> = pluginEvents<ConnectionStatus>((report) =>
    NetworkPlugin.addListener('networkStatusChange', report),
  ).pipe(map(({ connected }) => connected));

  /** Such as "wifi", "cellular" or "none". */
  async connectionType(): Promise<string> {
    return (await NetworkPlugin.getStatus()).connectionType;
  }
}
