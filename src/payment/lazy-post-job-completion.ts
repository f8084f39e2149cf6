import { Injectable, injectAsync, onIdle } from '@angular/core';

import type { PostJobCompletion } from '../jobs/post-job-completion';

/** Stands for the dialogs after a job from launch on. They follow when the first screen is there. */
@Injectable({ providedIn: 'root' })
export class LazyPostJobCompletion implements PostJobCompletion {
  private readonly dialogs = injectAsync(
    () => import('./post-job-completion.service').then((m) => m.PostJobCompletionService),
    { prefetch: onIdle },
  );

  async showEarnings(jobId: number | undefined, currencyCode: 'GBP' | 'EUR'): Promise<void> {
    await (await this.dialogs()).showEarnings(jobId, currencyCode);
  }

  async showPassengerRating(jobId: number | undefined): Promise<void> {
    await (await this.dialogs()).showPassengerRating(jobId);
  }
}
