import { Injectable } from '@angular/core';

/** What the driver sees after a job. Whoever takes the payment provides it. */
@Injectable({
  providedIn: 'root',
  useValue: { showEarnings: () => Promise.resolve(), showPassengerRating: () => Promise.resolve() },
})
export abstract class PostJobCompletion {
  /** Resolves when the earnings show, or there are none. */
  abstract showEarnings(jobId: number | undefined, currencyCode: 'GBP' | 'EUR'): Promise<void>;
  /** Resolves when the driver is asked. */
  abstract showPassengerRating(jobId: number | undefined): Promise<void>;
}
