import { Injectable, onIdle } from '@angular/core';

import type { PostJobCompletion } from '../jobs/post-job-completion';
import { injectLazy, untilLoaded } from '../ui/inject-lazy';

/** Stands for the dialogs after a job from launch on. They follow when the first screen is there. */
@Injectable({ providedIn: 'root' })
export class LazyPostJobCompletion implements PostJobCompletion {
  private readonly dialogs = injectLazy(() =>
    import('./post-job-completion.service').then((m) => m.PostJobCompletionService),
  );

  constructor() {
    void onIdle().then(() => untilLoaded(this.dialogs));
  }

  async showEarnings(jobId: number | undefined, currencyCode: 'GBP' | 'EUR'): Promise<void> {
    await (await this.dialogs()).showEarnings(jobId, currencyCode);
  }

  async showPassengerRating(jobId: number | undefined): Promise<void> {
    await (await this.dialogs()).showPassengerRating(jobId);
  }
}
