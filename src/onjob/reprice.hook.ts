import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { MessageNotSent } from '../dispatch/socket/websocket.service';
import { JobStageService } from '../jobs/job-stage.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { JobDisplayHelpers } from '../jobs/model/job-display-helpers';
import { JobProgression } from '../jobs/model/job-record';
import { SetDestinationFlags } from '../jobs/model/set-destination';
import { RepriceService } from '../jobs/reprice.service';
import type { HookOutcome, ProgressionHook, ProgressionStep } from './progression-hook';

/** Has the server price the way that was driven, where the passenger named the destination only on the way. */
@Injectable({ providedIn: 'root' })
export class RepriceHook implements ProgressionHook {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly stage = inject(JobStageService);
  private readonly reprice = inject(RepriceService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);

  async pass({ job, state }: ProgressionStep): Promise<HookOutcome> {
    if (state !== JobProgression.PAY || !this.shouldReprice(job)) {
      return {};
    }
    const isWanted = await this.askRepriceNow(job);
    // With the metres driven since the question.
    const current = this.deviceStore.activeJob.value;
    if (!isWanted || !current || !this.stage.isCurrent(job)) {
      return 'stay';
    }
    try {
      await this.alerts.whileLoading(undefined, () => this.reprice.jobCompleteReprice(current));
      return {};
    } catch (error) {
      // The driver knows already when there was no answer.
      if (error instanceof MessageNotSent) {
        void this.errors.showToast(ErrorCode.RE_PRICE_REQ);
      }
      return 'stay';
    }
  }

  private shouldReprice({ asDirectedPricedAtPD, repriceOnComplete, currentStop }: ActiveJob): boolean {
    const mode = this.appState.driverConfig.value?.jobConfig.setDestinationMode ?? 0;
    // A driver who can look up addresses may have given the job its destination, and not yet its price.
    const isOpen = SetDestinationFlags.includes('addressWSSearch', mode)
      ? repriceOnComplete
      : JobDisplayHelpers.hasAnAsDirectedStop(currentStop ? [currentStop] : []);
    return !!asDirectedPricedAtPD && !!isOpen;
  }

  private askRepriceNow(job: ActiveJob): Promise<boolean> {
    return this.alerts.confirm({
      message: 'reprice.askRepriceNow',
      until: this.stage.whenLeft(job),
    });
  }
}
