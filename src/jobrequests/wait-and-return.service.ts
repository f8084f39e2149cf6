import { inject, Injectable } from '@angular/core';
import { map, merge } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { AlertText } from '../app/alerts/alert-texts.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { toText } from '../dispatch/messages/settings';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { answerTo } from '../dispatch/socket/answer-to';
import { MessageNotSent, WebsocketService } from '../dispatch/socket/websocket.service';
import { JobStageService } from '../jobs/job-stage.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { PaymentMethod } from '../jobs/model/job-record';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';

const answerTimeout = 30_000;

/** Has the control centre make a wait-and-return job of a simple journey. */
@Injectable({ providedIn: 'root' })
export class WaitAndReturnService {
  private readonly logger = inject(LoggingService).getLogger('WaitAndReturnService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly websocket = inject(WebsocketService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly stage = inject(JobStageService);
  private readonly alerts = inject(AlertPresenterService);

  /** The journey that the server is at, by its number. */
  private converting?: number | null = null;

  /** Whether to offer it for this job. */
  canConvert(job: ActiveJob | null | undefined): boolean {
    return (
      !!this.appState.driverConfig.value?.supportsWaitAndReturnConversion &&
      !!job &&
      job.paymentMethod !== PaymentMethod.CARD &&
      (job.stops?.length === 2 || (!!job.isSharedJob && job.currentMovement.stops?.length === 2))
    );
  }

  /** Asks the driver first, and tells when it has failed. Otherwise the job changes by itself. One at a time. */
  async sendConversion(job: ActiveJob): Promise<void> {
    if (this.converting === job.movementJobId) {
      return;
    }
    const isWanted = await this.alerts.confirm({
      header: 'waitAndReturn.alert.header',
      message: 'waitAndReturn.alert.message',
      yes: 'common.confirm',
      until: this.stage.whenLeft(job),
    });
    if (!isWanted) {
      return;
    }
    // Under the number that it has by now.
    const current = this.deviceStore.activeJob.value ?? job;
    const refusal = await this.alerts.whileLoading('waitAndReturn.loadingMessage', () =>
      this.convert(current),
    );
    if (refusal) {
      await this.alerts.ask({ header: 'waitAndReturn.alert.errorHeader', message: refusal });
    }
  }

  /** Gives why it has failed. The server has no other word for its success than the next update of the job. */
  private async convert(job: ActiveJob): Promise<AlertText | null> {
    const request = Object.assign(new WsMsg.WaitRtnReq(), { jobNo: job.id, movementJob: job.movementJobId });
    const refusals = this.websocket.message.pipe(
      ofMessageType(WsMsg.WaitRtnResp),
      map(({ waitRtnErrorStr }) => ({ text: toText(waitRtnErrorStr) ?? '' })),
    );
    const answers = merge(refusals, this.jobUpdates.jobDidUpdate.pipe(map(() => null)));
    this.converting = job.movementJobId;
    try {
      return await firstValue(
        answerTo(() => this.websocket.send(request), answers).pipe(
          this.websocket.answerWithin(answerTimeout),
        ),
      );
    } catch (error) {
      this.logger.warn('convert', error);
      return error instanceof MessageNotSent
        ? 'error.websocket.toast.jobUpdate'
        : 'waitAndReturn.alert.timeout';
    } finally {
      this.converting = null;
    }
  }
}
