import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { catchError, filter, map, merge, Observable, throwError, timeout } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { Environment } from '../app/state/environment';
import { UnhandledError } from '../backoffice/errors';
import { ReconnectionService } from '../dispatch/link/reconnection.service';
import { ErrorCodes } from '../dispatch/messages/error-codes';
import { AnyMsg, Msg } from '../dispatch/messages/msg';
import { toNumber, toText } from '../dispatch/messages/settings';
import type { OutgoingMessage } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { BookedCardService } from './booked-card.service';
import { JobFareService } from './job-fare.service';
import { JobStageService } from './job-stage.service';
import {
  createJobCompleteMessage,
  isPaidByBookedCard,
  ReportedCharge,
} from './messages/job-complete-message';
import { JobMessagesBase, ViaJob } from './messages/job-messages.base';
import { ActiveJob } from './model/active-job';
import { AuthFailureAction, JobProgression, JobStop } from './model/job-record';

const viaTimeout = 30_000;

/**
 * Before the server had answered the completion, the job left the payment step, was taken away or is to be paid in
 * another way.
 */
export class JobAlreadyCompletedError extends Error {
  override readonly name = 'JobAlreadyCompletedError';
}

/** The server refused the stops; the message is for the driver. */
export class SetViaError extends Error {
  override readonly name = 'SetViaError';
}

/** What the driver asks of the server about the active job, with the wait for the answer. */
export abstract class JobRequestsBase extends JobMessagesBase {
  protected readonly logger = inject(LoggingService).getLogger('JobUpdateService');
  protected readonly appState = inject(AppStateService);
  protected readonly fare = inject(JobFareService);
  private readonly stage = inject(JobStageService);
  private readonly bookedCard = inject(BookedCardService);
  private readonly reconnection = inject(ReconnectionService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly translate = inject(TranslateService);

  /** It ends as the job leaves the payment, so there is never one for another payment. */
  private completion?: Promise<void>;

  /**
   * Tells the server that the job, or the current movement of a shared one, is done, and then moves the job on. Fails
   * with a `JobAlreadyCompletedError` when the job goes another way meanwhile, be it by a completion that another page
   * has begun: the server is told once.
   */
  async completePayment(
    job: ActiveJob,
    quantities?: readonly ReportedCharge[],
    signData?: string,
    name?: string,
  ): Promise<void> {
    if (this.completion) {
      await this.completion;
      throw new JobAlreadyCompletedError();
    }
    const message = createJobCompleteMessage(job, quantities, signData, name);
    this.completion = this.complete(job, message);
    await this.completion.finally(() => (this.completion = undefined));
  }

  private async complete(job: ActiveJob, message: OutgoingMessage): Promise<void> {
    const isCardJob = isPaidByBookedCard(job);
    const isAcknowledged = job.id != null && this.appState.driverConfig.value?.jobConfig.completeRequiresAck;
    const completion = isCardJob
      ? this.bookedCard.charge(job, this.finish(message))
      : (isAcknowledged ? this.finishWithAck(message) : this.finish(message)).pipe(
          timeout(Environment.jobCompletionTimeout),
          this.reconnection.reconnectOp(),
        );
    const left = this.deviceStore.activeJob.pipe(
      filter((held) => !this.isAtPayment(job) || (isCardJob && !!held && !isPaidByBookedCard(held))),
      map(() => {
        throw new JobAlreadyCompletedError();
      }),
    );
    this.logger.info('completePayment', job.id);
    await this.alerts.whileLoading(
      isCardJob ? 'jobPayment.cardPayment.waitForAuthorisation' : 'jobPayment.loadingComplete',
      async () => {
        await firstValue(merge(left, completion));
        this.moveOn(job);
      },
    );
  }

  /** Ends when the server has accepted the new vias; the job itself changes with its next update. */
  updateVias(stops: readonly JobStop[], job: ViaJob): Observable<void> {
    return this.sendViaRequest(stops, job).pipe(
      timeout(viaTimeout),
      this.reconnection.reconnectOp(),
      catchError((error: unknown) =>
        throwError(() => (error instanceof Msg ? new SetViaError(this.refusalText(error as AnyMsg)) : error)),
      ),
      map(() => undefined),
    );
  }

  /** Fails with a message for the driver. */
  async sendPassengerRating(jobNo: number | undefined, isThumbsUp: boolean): Promise<void> {
    try {
      await this.sendRating(jobNo, isThumbsUp);
    } catch (error) {
      const text = this.translate.get('error.websocket.toast.default') as Observable<string>;
      throw new UnhandledError(error, text);
    }
  }

  /** What the driver is told when the server answers a request with an `Error` message. */
  refusalText({ errorErr, errorErrStr }: AnyMsg): string {
    const name = ErrorCodes[toNumber(errorErr) || ErrorCodes.DEFAULT] ?? 'DEFAULT';
    return toText(errorErrStr) || (this.translate.instant(`error.message.${name}`) as string);
  }

  /** To the next stop, or to the end of the job. The job may have been updated since the driver began to pay. */
  private moveOn(job: ActiveJob): void {
    const held = this.deviceStore.activeJob.value;
    if (!held || !this.isAtPayment(job)) {
      throw new JobAlreadyCompletedError();
    }
    const completedAt = Date.now();
    const paid = job.movements?.[job.movementOrdinal ?? -1];
    if (paid) {
      // The payment page works on a record of its own, and goes by that.
      paid.completedAt = completedAt;
    }
    this.deviceStore.updateActiveJob(held, {
      charges: job.charges,
      paymentMethod: job.paymentMethod,
      chipAndPinDetails: job.chipAndPinDetails,
      authFailureAction: AuthFailureAction.NONE,
      movements: held.movementsWith({ completedAt, bookedCard: undefined }),
    });
    const jobProgression = this.deviceStore.activeJob.value?.nextJobState;
    if (jobProgression === JobProgression.DONE) {
      this.deviceStore.updateActiveJob(held, { jobProgression });
      this.deviceStore.clearActiveJob();
    } else {
      const currentDestinationIndex = held.currentDestinationIndex + 1;
      this.deviceStore.updateActiveJob(held, { jobProgression, currentDestinationIndex });
      this.appState.setDriverStatus({ isPOB: jobProgression === JobProgression.POB });
    }
  }

  private isAtPayment(job: ActiveJob): boolean {
    return job.jobProgression === JobProgression.PAY && this.stage.isCurrent(job);
  }
}
