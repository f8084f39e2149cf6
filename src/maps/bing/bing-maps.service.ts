import { Injectable } from '@angular/core';
import { BehaviorSubject, from, timeout } from 'rxjs';

import { firstValue, ObservableValue } from '../../ui/streams';
import { BingControl } from './bing-control';

const controlAddress = 'https://www.bing.com/api/maps/mapcontrol';
const pinModule = 'HtmlPushpinLayerModule';
const patience = 30_000;

/** Fetches the outside map control when its map is first to show, and holds what its map lends to the address search. */
@Injectable({ providedIn: 'root' })
export class BingMapsService {
  private readonly sessionKey = new BehaviorSubject('');
  private loading?: Promise<BingControl>;

  /** Of the map on the screen; empty while there is none. */
  readonly bingSessionKey: ObservableValue<string> = this.sessionKey;

  setBingSessionKey(key: string): void {
    this.sessionKey.next(key);
  }

  /** Gives the control, which stays for the rest of the run. After a failure the next call tries again. */
  preLoad(key: string): Promise<BingControl> {
    this.loading ??= firstValue(from(this.load(key)).pipe(timeout(patience))).catch((error: unknown) => {
      this.loading = undefined;
      throw error;
    });
    return this.loading;
  }

  private async load(key: string): Promise<BingControl> {
    await runScript(`${controlAddress}?callback=BingMapLoaded&key=${key}`, 'BingMapLoaded');
    const { Microsoft } = window as unknown as { Microsoft: { Maps: BingControl } };
    const control = Microsoft.Maps;
    control.registerModule(
      pinModule,
      new URL(`assets/HtmlPushpinLayer/${pinModule}.js`, document.baseURI).href,
    );
    await new Promise<void>((resolve) => control.loadModule(pinModule, resolve));
    return control;
  }
}

/** Ends when the script calls back, by a name that everybody can see. */
function runScript(address: string, callback: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script');
    Object.assign(window, {
      [callback]: () => {
        Object.assign(window, { [callback]: () => undefined });
        resolve();
      },
    });
    script.async = true;
    script.defer = true;
    script.onerror = () => {
      script.remove();
      reject(new Error('The map control did not load'));
    };
    script.src = address;
    document.head.append(script);
  });
}
