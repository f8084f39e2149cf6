import { inject, Injectable } from '@angular/core';
import { distinctUntilChanged, filter, map, merge, ReplaySubject, take, takeUntil } from 'rxjs';

import { ErrorCode } from '../../app/alerts/error-alert.controller';
import { isOnJob } from '../../app/state/driver-state';
import { ofMessageType } from '../../dispatch/messages/of-message-type';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { LoggingService } from '../../logging/logging.service';
import { concernsJob, isCancel, JobCancellation } from '../messages/job-change';
import type { ActiveJob } from '../model/active-job';
import type { JobConfig } from '../model/job-config';
import { OfferType } from '../model/job-record';
import { OfferServiceBase } from './offer.service.base';
import type { OpenOffer } from './open-offer';

/**
 * Takes each offer of a next job, to a driver who is still on one, from its message to its answer. The server makes an
 * accepted one a job offer of its own.
 */
@Injectable({ providedIn: 'root' })
export class FojOfferModalService extends OfferServiceBase {
  protected override readonly logger = inject(LoggingService).getLogger('FojOfferModalService');
  protected override readonly offerType = OfferType.FOJ_OFFER;
  protected override readonly offerMessage = this.fojOfferMessage;
  private readonly jobOffers = this.websocket.message.pipe(ofMessageType(WsMsg.Job));

  override onReady(): void {
    super.onReady();
    const jobEnds = this.appState.driverStatus.pipe(
      map(isOnJob),
      distinctUntilChanged(),
      filter((isAtWork) => !isAtWork),
    );
    merge(jobEnds, this.jobOffers).subscribe(() => this.withdrawAll());
  }

  protected override mark(jobId: number): void {
    this.appState.setIsOnFojOffer(jobId);
  }

  /** The server sees to it. */
  protected override async isAutoAccepted({ isAccOnExpEnabled }: ActiveJob): Promise<boolean> {
    return !!isAccOnExpEnabled;
  }

  protected override timeAllowed({ fojOfferTimeout }: JobConfig): number {
    return fojOfferTimeout || 0;
  }

  protected override onAccept(offer: OpenOffer): Promise<boolean> {
    offer.isAccepted = true;
    const accepting = this.isTaken(offer, () => this.acceptFoj(offer.job.value), {
      timeout: ErrorCode.ACCEPT_FOJ_TIMEOUT,
      refusal: ErrorCode.ACCEPT_FOJ_ERROR,
      // The driver is at work, and the open offer covers the job.
      outagePatience: 0,
    });
    return this.countOn(offer, accepting);
  }

  protected override async onReject(offer: OpenOffer): Promise<void> {
    void this.closeDialog(offer);
    // The server may take long, and the job asks nothing under an open offer.
    offer.isTurnedDown = true;
    this.markNewest();
    await this.isTaken(offer, () => this.rejectFoj(offer.job.value), {
      timeout: ErrorCode.REJECT_FOJ_TIMEOUT,
      refusal: ErrorCode.REJECT_FOJ_ERROR,
    });
  }

  protected override onTimeout(offer: OpenOffer): Promise<boolean> {
    return this.countOn(offer, this.isAutoAccepted(offer.job.value));
  }

  /** Once it is accepted, the driver has to hear when it is cancelled, until the server offers it for good or again. */
  private async countOn({ job }: OpenOffer, accepting: Promise<boolean>): Promise<boolean> {
    // It may come before the server's word on the acceptance.
    const offeredForGood = new ReplaySubject<unknown>(1);
    this.jobOffers.pipe(take(1)).subscribe(offeredForGood);
    const isAccepted = await accepting;
    if (isAccepted) {
      const offeredAgain = this.fojOfferMessage.pipe(filter(({ id }) => id === job.value.id));
      this.jobUpdates.otherChanges
        .pipe(
          filter(isCancel),
          filter((change) => concernsJob(job.value, change)),
          take(1),
          takeUntil(merge(offeredForGood, offeredAgain)),
        )
        .subscribe((change) => void this.cancelAlert.present(JobCancellation.init(change)));
    }
    return isAccepted;
  }
}
