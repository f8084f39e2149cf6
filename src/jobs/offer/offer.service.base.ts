import { inject } from '@angular/core';
import {
  concatMap,
  EMPTY,
  filter,
  map,
  Observable,
  race,
  switchMap,
  timeout,
  TimeoutError,
  timer,
} from 'rxjs';

import { AlertTexts } from '../../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../../app/alerts/error-alert.controller';
import { AppBackgroundCoreService } from '../../app/device/app-background-core.service';
import { BatteryStatusService } from '../../app/device/battery-status.service';
import { SteadyClock } from '../../app/device/steady-clock';
import { AppStateService } from '../../app/state/app-state.service';
import type { Logger } from '../../logging/logging.service';
import { firstValue } from '../../ui/streams';
import { JobOfferMessagesBase } from '../messages/job-offer-messages.base';
import { ActiveJob } from '../model/active-job';
import { canSelectTariff } from '../model/fare-meter-tariff';
import type { JobConfig } from '../model/job-config';
import { JobRecord, OfferType } from '../model/job-record';
import { withFleetQueues } from '../model/stop-queues';
import { JobOfferNotificationService } from './job-offer-notification.service';
import { OfferDialogService } from './offer-dialog.service';
import type { OfferModalActions } from './offer-modal-actions';
import type { OpenOffer } from './open-offer';
import { RejectConsequence, RejectLimitService } from './reject-limit.service';

/** How long an offer waits for the settings of a shift that has just begun, in milliseconds. */
const configPatience = 5000;

/** The dialog has ended an offer by then, in milliseconds after its time. */
export const overdue = 3100;

/** What the driver is told when the server doesn't take an answer. */
interface AnswerErrors {
  readonly timeout: ErrorCode;
  readonly refusal: ErrorCode;
}

/**
 * Leads each offer of one kind from its arrival to its one outcome: an answer, the end of its time, or that there is
 * nothing left to answer. Whatever happens on the way, nothing of the offer stays behind.
 */
export abstract class OfferServiceBase extends JobOfferMessagesBase {
  protected readonly appState = inject(AppStateService);
  protected readonly limits = inject(RejectLimitService);
  protected readonly texts = inject(AlertTexts);
  protected readonly dialogs = inject(OfferDialogService);
  protected readonly battery = inject(BatteryStatusService);
  protected readonly clock = inject(SteadyClock);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly notifications = inject(JobOfferNotificationService);
  protected readonly errors = inject(ErrorAlertController);

  protected abstract readonly logger: Logger;
  protected abstract readonly offerType: OfferType;
  protected abstract readonly offerMessage: Observable<JobRecord>;

  /** The newest last. */
  protected openOffers: readonly OpenOffer[] = [];

  onReady(): void {
    this.appState.isSignedOn
      .pipe(
        switchMap((isSignedOn) => {
          if (!isSignedOn) {
            // Nobody takes the answers any more.
            this.withdrawAll();
            return EMPTY;
          }
          return this.offerMessage.pipe(
            map((record) => ({ record, arrivedAt: this.clock.now() })),
            concatMap(({ record, arrivedAt }) => this.prepare(record, arrivedAt)),
          );
        }),
        filter((offer) => offer !== null),
      )
      .subscribe((offer) => {
        this.present(offer).catch((error: unknown) => {
          this.logger.error('present', offer.job.id, error);
          void this.end(offer);
        });
      });
  }

  /** Tells the rest of the app which job is on offer; 0 for none. */
  protected abstract mark(jobId: number): void;
  protected abstract isAutoAccepted(job: ActiveJob): Promise<boolean>;
  /** In seconds. */
  protected abstract timeAllowed(config: JobConfig, isAutoAccepted: boolean): number;
  /** Gives whether the driver has the job. */
  protected abstract onAccept(offer: OpenOffer): Promise<boolean>;
  protected abstract onReject(offer: OpenOffer): Promise<void>;
  /** Gives whether the driver has the job all the same. */
  protected abstract onTimeout(offer: OpenOffer): Promise<boolean>;

  /** Whether the driver gets to see the offer. */
  protected isForDriver(_job: JobRecord): boolean {
    return true;
  }

  protected rejectConsequence(_config: JobConfig): RejectConsequence {
    return 'none';
  }

  protected canAccept({ config }: OpenOffer): boolean {
    return !config.jobConfig.mustBeInCradleToAccept || this.battery.isOnCharge;
  }

  protected async runOut(offer: OpenOffer): Promise<void> {
    await this.settle(offer, async () => {
      if (offer.isSuperseded) {
        return;
      }
      const isAccepted = await this.onTimeout(offer);
      if (!isAccepted) {
        this.notifications.scheduleJobOfferExpired(this.offerType);
      } else if (this.inBackground.value) {
        this.notifications.scheduleAutoAccept(this.offerType).subscribe();
      }
    });
  }

  protected withdrawAll(except?: OpenOffer): void {
    this.openOffers.filter((offer) => offer !== except).forEach((offer) => void this.end(offer));
  }

  protected async closeDialog(offer: OpenOffer): Promise<void> {
    const { dialog } = offer;
    offer.dialog = undefined;
    if (dialog && !(await dialog.dismiss())) {
      dialog.remove();
    }
  }

  /**
   * Sends an answer, and once more if the server stays silent. Gives whether the server has taken it. The driver is told
   * when not, unless the offer is over by then: it would be taken for a word about the next one.
   */
  protected async isTaken(
    offer: OpenOffer,
    send: () => Promise<void>,
    errors: AnswerErrors,
    attemptsLeft = 2,
  ): Promise<boolean> {
    try {
      await send();
      return true;
    } catch (error) {
      this.logger.warn('isTaken', error);
      const isSilent = error instanceof TimeoutError;
      if (isSilent && attemptsLeft > 1) {
        return this.isTaken(offer, send, errors, attemptsLeft - 1);
      }
      if (this.openOffers.includes(offer)) {
        void this.errors.showToast(isSilent ? errors.timeout : errors.refusal);
      }
      return false;
    }
  }

  /** Null for what the driver doesn't get to see. */
  private async prepare(record: JobRecord, arrivedAt: number): Promise<OpenOffer | null> {
    try {
      // The server sends an open offer again when the link has been down.
      const isKnown = this.openOffers.some(({ job }) => job.id === record.id);
      if (isKnown || !this.isForDriver(record)) {
        return null;
      }
      const config = await firstValue(
        this.appState.driverConfig.pipe(
          filter((settings) => settings !== null),
          timeout({ first: configPatience }),
        ),
      );
      const stops = record.stops && withFleetQueues(record.stops, config.queues);
      const job = ActiveJob.init({ ...record, stops });
      job.setFMSettings(config, !!job.canFareMeterTariffChangeMidJob && canSelectTariff(config));
      const isAutoAccepted = await this.isAutoAccepted(job);
      if (!this.isForDriver(record)) {
        return null;
      }
      return {
        job,
        config,
        arrivedAt,
        expiresAt: arrivedAt + 1000 * this.timeAllowed(config.jobConfig, isAutoAccepted),
        isAutoAccepted,
        rejectConsequence: this.rejectConsequence(config.jobConfig),
      };
    } catch (error) {
      this.logger.error('prepare', 'The offer cannot be shown', record.id, error);
      return null;
    }
  }

  private async present(offer: OpenOffer): Promise<void> {
    this.supersedeOthers();
    this.openOffers = [...this.openOffers, offer];
    this.mark(offer.job.id ?? 0);
    this.limits.onOffer(offer.rejectConsequence, offer.config.jobConfig);
    if (this.inBackground.value) {
      this.callDriver(offer);
      if (!(await this.isDriverBack(offer))) {
        await this.runOut(offer);
        return;
      }
    }
    const shown = this.show(offer);
    this.callDriver(offer);
    // The dialog ends the offer before, unless the screen is off and draws none.
    timer(offer.expiresAt + overdue - this.clock.now()).subscribe(() => void this.runOut(offer));
    await shown;
  }

  private supersedeOthers(): void {
    for (const older of this.openOffers.filter(({ isSettled }) => !isSettled)) {
      this.logger.warn('supersedeOthers', 'Another offer takes the place of', older.job.id);
      if (older.dialog) {
        older.isSuperseded = true;
      } else {
        void this.end(older);
      }
    }
  }

  /** Gives false when the time runs out while the driver looks at another app. */
  private async isDriverBack(offer: OpenOffer): Promise<boolean> {
    const back = this.inBackground.pipe(filter((isInBackground) => !isInBackground));
    while (offer.expiresAt > this.clock.now()) {
      const end = timer(offer.expiresAt - this.clock.now()).pipe(map(() => true));
      if (!(await firstValue(race(back, end)))) {
        return true;
      }
      // A phone that was taken out of its cradle gives the driver the time to put it back.
      const time = this.timeAllowed(offer.config.jobConfig, offer.isAutoAccepted);
      offer.expiresAt = Math.max(offer.expiresAt, offer.arrivedAt + 1000 * time);
    }
    return false;
  }

  private async show(offer: OpenOffer): Promise<void> {
    if (offer.isSettled) {
      return;
    }
    const handler: OfferModalActions = {
      canAccept: () => this.canAccept(offer),
      accept: () => this.settle(offer, () => this.onAccept(offer)),
      reject: () => this.settle(offer, () => this.onReject(offer)),
      timeout: () => this.runOut(offer),
    };
    const dialog = await this.dialogs.create(offer, this.offerType, handler);
    if (offer.isSettled) {
      dialog.remove();
      return;
    }
    offer.dialog = dialog;
    await dialog.present();
  }

  private callDriver(offer: OpenOffer): void {
    if (!offer.isSettled) {
      offer.call ??= this.notifications.scheduleJobOffer(offer.job, this.offerType).subscribe();
    }
  }

  protected async settle(offer: OpenOffer, outcome: () => Promise<unknown>): Promise<void> {
    if (offer.isSettled) {
      return;
    }
    offer.isSettled = true;
    offer.call?.unsubscribe();
    try {
      await outcome();
    } catch (error) {
      this.logger.error('settle', offer.job.id, error);
    } finally {
      await this.end(offer);
    }
  }

  private async end(offer: OpenOffer): Promise<void> {
    offer.isSettled = true;
    offer.call?.unsubscribe();
    this.openOffers = this.openOffers.filter((other) => other !== offer);
    this.mark(this.openOffers.at(-1)?.job.id ?? 0);
    await this.closeDialog(offer);
  }
}
