import { Injectable } from '@angular/core';

import type { SinBinEntry } from '../app/state/stored-records';

/** Whether the driver is kept out of the queues, and the way out. Whoever keeps the sin bin provides it. */
@Injectable({
  providedIn: 'root',
  useValue: { getCurrUserInSinBin: () => null, addCurrUserToSinBin: () => Promise.resolve() },
})
export abstract class SinBinControl {
  abstract getCurrUserInSinBin(): SinBinEntry | null;
  /** Until a time in epoch seconds; 0 takes the driver out. */
  abstract addCurrUserToSinBin(expirySecs: number): Promise<void>;
}
