import { computed, inject, Injectable, signal } from '@angular/core';

import { JobUpdateService } from '../jobs/job-update.service';
import { LoggingService } from '../logging/logging.service';

/** Tells the control centre what is wrong with a job, by mail and for the job, wherever the driver goes meanwhile. */
@Injectable({ providedIn: 'root' })
export class ReportProblemService {
  private readonly logger = inject(LoggingService).getLogger('ReportProblemService');
  private readonly jobUpdates = inject(JobUpdateService);

  private readonly reports = signal(0);
  readonly isUnderWay = computed(() => this.reports() > 0);

  /** Fails when the mail does. The rest follows that, as soon as there is a link. */
  async report(jobId: number | undefined, reason: string, mail: () => Promise<unknown>): Promise<void> {
    this.reports.update((count) => count + 1);
    try {
      await mail();
      this.jobUpdates
        .sendProblem({ jobId, reason })
        .catch((error: unknown) => this.logger.warn('report', error));
    } finally {
      this.reports.update((count) => count - 1);
    }
  }
}
