import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** Where the app runs: in a phone's native shell with its plugins, or in an ordinary browser. */
@Injectable({ providedIn: 'root' })
export class Platform {
  readonly isDevice = Capacitor.isNativePlatform();
  readonly isAndroid = Capacitor.getPlatform() === 'android';
  readonly isIos = Capacitor.getPlatform() === 'ios';

  /** Settles once plugins may be called. */
  ready(): Promise<void> {
    return whenDocumentIsRead;
  }
}

/** The shell puts its bridge into the page before any script runs, so only the document may still be on its way. */
const whenDocumentIsRead = new Promise<void>((resolve) => {
  if (document.readyState === 'loading') {
    document.addEventListener('DOMContentLoaded', () => resolve(), { once: true });
  } else {
    resolve();
  }
});
