import { inject, Injectable } from '@angular/core';
import { filter, merge } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { JobStageService } from '../jobs/job-stage.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { JobProgression } from '../jobs/model/job-record';
import { isNobodyThere } from './model/stop-groups';
import { PaxRegisterService } from './pax-register.service';

/** Asks whether to drive to a stop where nobody is expected. */
@Injectable({ providedIn: 'root' })
export class PaxRegSkipStopModalController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly stage = inject(JobStageService);
  private readonly register = inject(PaxRegisterService);
  private readonly jobUpdates = inject(JobUpdateService);

  /** Whether the driver skips the stop. */
  async present(job: ActiveJob): Promise<boolean> {
    void this.sounds.play('paxRegAskSkipStopSound');
    const { address, postcode } = job.currentStop ?? {};
    const { role } = await this.alerts.ask({
      header: 'paxRegSkipStop.header',
      message: {
        key: 'paxRegSkipStop.question',
        params: { address: [address, postcode].filter(Boolean).join(', ') },
      },
      buttons: [
        { text: 'jobNavigation.paxReg.view', handler: () => this.showPaxRegister() },
        { text: 'common.no', role: 'cancel' },
        { text: 'paxRegSkipStop.skipStop', role: 'confirm' },
      ],
      mustAnswer: true,
      // Or the control centre says that somebody comes after all.
      until: merge(
        this.stage.whenLeft(job),
        this.jobUpdates.jobDidUpdate.pipe(filter((update) => !!update && !isNobodyThere(update))),
      ),
    });
    return role === 'confirm';
  }

  /** Over the question, which stays. */
  private showPaxRegister(): false {
    void this.register.handlePaxRegister(JobProgression.OFFER, true);
    return false;
  }
}
