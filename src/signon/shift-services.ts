import { Injectable } from '@angular/core';

/**
 * What works in a shift without being asked, such as the reports of the position and the offers. It starts with the app,
 * and whoever starts it provides this.
 */
@Injectable({ providedIn: 'root', useValue: { started: Promise.resolve() } })
export abstract class ShiftServices {
  /** A browser may lose their files on the way, and then they start late. */
  abstract readonly started: Promise<void>;
}
