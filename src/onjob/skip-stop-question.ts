import { inject, Injectable } from '@angular/core';

import type { ActiveJob } from '../jobs/model/active-job';
import { isNobodyThere } from '../paxregister/model/stop-groups';
import { PaxRegSkipStopModalController } from '../paxregister/pax-reg-skip-stop-modal.controller';

/** Whether to leave out the next stop because the passenger register says that nobody comes there. */
@Injectable({ providedIn: 'root' })
export class SkipStopQuestion {
  private readonly dialog = inject(PaxRegSkipStopModalController);

  /** Asks only where that is so. */
  async isSkipped(job: ActiveJob): Promise<boolean> {
    return isNobodyThere(job) && (await this.dialog.present(job));
  }
}
