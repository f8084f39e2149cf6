import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { JobStageService } from '../jobs/job-stage.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { JobProgression } from '../jobs/model/job-record';
import { PaxRegisterService } from './pax-register.service';

/** Asks whether to drive to a stop where nobody is expected. */
@Injectable({ providedIn: 'root' })
export class PaxRegSkipStopModalController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly stage = inject(JobStageService);
  private readonly register = inject(PaxRegisterService);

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
      until: this.stage.whenLeft(job),
    });
    return role === 'confirm';
  }

  /** Over the question, which stays. */
  private showPaxRegister(): false {
    void this.register.handlePaxRegister(JobProgression.OFFER, true);
    return false;
  }
}
