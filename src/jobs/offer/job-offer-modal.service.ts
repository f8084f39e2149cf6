import { inject, Injectable } from '@angular/core';
import { catchError, delay, filter, from, map, of, take, timeout } from 'rxjs';

import { ErrorCode } from '../../app/alerts/error-alert.controller';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { StatusRequestListenerService } from '../../location/status-request-listener.service';
import { LoggingService } from '../../logging/logging.service';
import { DriverPropertiesService } from '../../signon/driver-properties.service';
import { firstValue } from '../../ui/streams';
import { FlagDownService } from '../flag-down.service';
import { JobUpdateToastController } from '../job-update-toast.controller';
import { ActiveJob } from '../model/active-job';
import type { JobConfig } from '../model/job-config';
import { DespatchMethod, JobRecord, OfferType } from '../model/job-record';
import { AcceptedJobService } from './accepted-job.service';
import { answerTimeout, OfferServiceBase, overdue } from './offer.service.base';
import { isNewOffer } from './job-on-offer';
import type { OpenOffer } from './open-offer';
import type { RejectConsequence } from './reject-limit.service';

/** The sign-on has the phone to itself until then, in milliseconds. */
const rehearsalDelay = 1000;
/** How long an offer waits to know whether it is accepted by itself, in milliseconds. */
const autoAcceptPatience = 500;
/** In seconds; the driver can still say no. */
const autoAcceptTime = 3;
/** Later than this, in milliseconds after the driver's full time, the job may be somebody else's. */
const longestDelay = 10_000;

/** Takes each job offer to a free driver from its message to its answer. `OfferDialogService` makes the dialog. */
@Injectable({ providedIn: 'root' })
export class JobOfferModalService extends OfferServiceBase {
  protected override readonly logger = inject(LoggingService).getLogger('JobOfferModalService');
  protected override readonly offerType = OfferType.JOB_OFFER;
  protected override readonly offerMessage = this.jobOfferMessage;
  private readonly statusRequests = inject(StatusRequestListenerService).onDriverStatusReqReceived;
  private readonly driverProperties = inject(DriverPropertiesService);
  private readonly acceptedJobs = inject(AcceptedJobService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly flagDown = inject(FlagDownService);
  private readonly updateToast = inject(JobUpdateToastController);
  /** What the server has sent to offer the job that was accepted last. */
  private accepted?: JobRecord;

  override onReady(): void {
    super.onReady();
    this.appState.driverConfig
      .pipe(
        filter((config) => config !== null),
        take(1),
        delay(rehearsalDelay),
      )
      .subscribe((config) => void this.dialogs.rehearse(config));
    // A phone that sleeps stops its clocks, and is woken by the server.
    this.statusRequests.subscribe(() =>
      this.openOffers
        .filter(({ expiresAt }) => expiresAt + overdue <= this.clock.now())
        .forEach((offer) => void this.runOut(offer)),
    );
    this.flagDown.streetHireStarts.subscribe(() =>
      this.openOffers.forEach(
        (offer) =>
          void this.settle(offer, () => {
            void this.closeDialog(offer);
            this.limits.onWithdrawal(offer.rejectConsequence);
            return this.returnToServer(offer.job.value);
          }),
      ),
    );
    // A job that is confirmed late doesn't take the place of a passenger who is on board by then.
    this.deviceStore.jobHandover.pipe(filter((job) => job !== null)).subscribe(() => this.withdrawAll());
  }

  protected override mark(jobId: number): void {
    this.appState.setIsOnJobOffer(jobId);
  }

  protected override isForDriver(job: JobRecord): boolean {
    const activeJob = this.deviceStore.activeJob.value;
    if (activeJob && job.id !== undefined && job.id === activeJob.id) {
      // The driver is on the way already: the acceptance got lost on a dying link.
      from(this.accept(ActiveJob.init(job)))
        .pipe(timeout(answerTimeout))
        .subscribe({ error: (error: unknown) => this.logger.warn('isForDriver', error) });
      if (isNewOffer(job, activeJob, this.accepted)) {
        this.jobUpdates.updateJob(activeJob, structuredClone(job));
      }
      this.accepted = job;
      return false;
    }
    if (this.flagDown.isOnStreetHire) {
      // The offer and the word of the passenger have crossed on the way.
      this.returnToServer(job).catch((error: unknown) => this.logger.error('isForDriver', error));
      return false;
    }
    if (!this.limits.isInSinBin || job.despatchMethod === DespatchMethod.PREALLOCATED_JOB) {
      return true;
    }
    this.logger.info('isForDriver', 'Sinbin auto reject of job', job.id);
    const reason = this.texts.plain('components.jobOffer.sinBinAutoRejectMessage');
    this.reject(ActiveJob.init(job), false, true, reason).catch((error: unknown) =>
      this.logger.error('isForDriver', error),
    );
    return false;
  }

  protected override isAutoAccepted(): Promise<boolean> {
    return firstValue(
      this.driverProperties.autoAccept.pipe(
        timeout({ first: autoAcceptPatience }),
        map((property) => !!property?.isActive),
        catchError((error: unknown) => {
          this.logger.error('isAutoAccepted', 'autoAccept get request failed', error);
          return of(false);
        }),
      ),
    );
  }

  protected override timeAllowed(config: JobConfig, isAutoAccepted: boolean): number {
    if (config.mustBeInCradleToAccept && !this.battery.isOnCharge) {
      return (config.offerTimeout || 0) + (config.offerAllowance || 0);
    }
    return isAutoAccepted ? autoAcceptTime : config.offerTimeout || 0;
  }

  protected override rejectConsequence(config: JobConfig): RejectConsequence {
    return this.limits.nextConsequence(config);
  }

  protected override async onAccept(offer: OpenOffer): Promise<boolean> {
    const { waitForAcceptAck, revision } = offer.job.value;
    offer.isAccepted = true;
    this.limits.onAccept();
    const isTaken = await this.isTaken(offer, () => this.accept(offer.job.value), {
      timeout: ErrorCode.ACCEPT_JOB_TIMEOUT,
      refusal: ErrorCode.ACCEPT_JOB_ERROR,
      attempts: waitForAcceptAck ? 2 : 1,
    });
    if (!isTaken) {
      return false;
    }
    // The driver may have taken another job or a passenger in the street meanwhile, or been signed off.
    if (this.flagDown.isOnStreetHire || !this.openOffers.includes(offer)) {
      if (!offer.isWithdrawn) {
        await this.giveBack(offer.job.value);
      }
      return false;
    }
    this.withdrawAll(offer);
    // From here on it is the driver's job.
    this.openOffers = [];
    this.accepted = offer.job.record;
    await this.acceptedJobs.start(offer);
    if (offer.job.value.revision !== revision) {
      // After the driver has said yes.
      void this.updateToast.present();
    }
    return true;
  }

  protected override onReject(offer: OpenOffer): Promise<void> {
    return this.turnDown(offer);
  }

  protected override async onTimeout(offer: OpenOffer): Promise<boolean> {
    const { config, arrivedAt } = offer;
    // The portal may have answered since the offer came.
    offer.isAutoAccepted ||= await this.isAutoAccepted();
    const fullTime = 1000 * this.timeAllowed(config.jobConfig, false);
    if (
      offer.isAutoAccepted &&
      this.canAccept(offer) &&
      this.clock.now() < arrivedAt + fullTime + longestDelay
    ) {
      return this.onAccept(offer);
    }
    await this.turnDown(offer, this.texts.plain('components.jobOffer.timeoutRejectionMessage'));
    return false;
  }

  /** The server counts the job as this driver's, and would give it to nobody else. */
  private async giveBack(job: ActiveJob): Promise<void> {
    if (
      this.flagDown.isOnStreetHire ||
      (this.deviceStore.activeJob.value && !this.deviceStore.isActiveJob(job))
    ) {
      void this.errors.showToast(ErrorCode.ACCEPTED_JOB_RETURNED);
      await this.returnToServer(job);
    }
  }

  /** The driver has another job, and has not turned this one down. */
  private returnToServer(job: JobRecord): Promise<void> {
    const reason = this.texts.plain('components.jobOffer.otherJobRejectMessage');
    return this.reject(ActiveJob.init(job), false, true, reason);
  }

  /** The offer stays marked until the server has the answer, and the driver's status follows that. */
  private async turnDown(offer: OpenOffer, reason?: string): Promise<void> {
    void this.closeDialog(offer);
    this.limits.onReject(offer.rejectConsequence, offer.config.jobConfig);
    await this.reject(offer.job.value, offer.rejectConsequence !== 'none', false, reason);
  }
}
