import { inject } from '@angular/core';
import {
  delayWhen,
  EMPTY,
  filter,
  map,
  merge,
  mergeMap,
  Observable,
  ObservableInput,
  race,
  ReplaySubject,
  startWith,
  Subject,
  switchMap,
  timer,
} from 'rxjs';

import { AlertTexts } from '../../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../../app/alerts/error-alert.controller';
import { AppBackgroundCoreService } from '../../app/device/app-background-core.service';
import { BatteryStatusService } from '../../app/device/battery-status.service';
import { SteadyClock } from '../../app/device/steady-clock';
import { AppStateService } from '../../app/state/app-state.service';
import { isOnJob } from '../../app/state/driver-state';
import { ReconnectionService } from '../../dispatch/link/reconnection.service';
import { LinkState } from '../../dispatch/socket/websocket.service';
import type { Logger } from '../../logging/logging.service';
import { firstValue } from '../../ui/streams';
import { JobCancelAlertController } from '../job-cancel-alert.controller';
import { JobUpdateService } from '../job-update.service';
import { concernsJob, JobChange } from '../messages/job-change';
import { JobOfferMessagesBase } from '../messages/job-offer-messages.base';
import { ActiveJob } from '../model/active-job';
import type { JobConfig } from '../model/job-config';
import { JobRecord, OfferType } from '../model/job-record';
import { JobOfferNotificationService } from './job-offer-notification.service';
import { OfferDialogService } from './offer-dialog.service';
import type { OfferModalActions } from './offer-modal-actions';
import { JobOnOffer } from './job-on-offer';
import type { OpenOffer } from './open-offer';
import { RejectConsequence, RejectLimitService } from './reject-limit.service';

/** How long an offer waits for the settings of a shift that has just begun, in milliseconds. */
const configPatience = 5000;

/** The dialog has ended an offer by then, in milliseconds after its time. */
export const overdue = 3100;

/** How long the server may take for the answer to an attempt, in milliseconds. */
export const answerTimeout = 10_000;

/** How long an answer is sent for, and what the driver is told when the server doesn't take it. */
interface AnswerTerms {
  readonly timeout: ErrorCode;
  readonly refusal: ErrorCode;
  /** How often a server that stays silent is asked. */
  readonly attempts?: number;
  /** How long the answer waits for the link, in milliseconds after the offer has come. */
  readonly outagePatience?: number;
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
  private readonly reconnection = inject(ReconnectionService);
  protected readonly errors = inject(ErrorAlertController);
  protected readonly jobUpdates = inject(JobUpdateService);
  protected readonly cancelAlert = inject(JobCancelAlertController);

  protected abstract readonly logger: Logger;
  protected abstract readonly offerType: OfferType;
  protected abstract readonly offerMessage: Observable<JobRecord>;

  /** The newest last. */
  protected openOffers: readonly OpenOffer[] = [];

  onReady(): void {
    const { isSignedOn, driverConfig } = this.appState;
    const isConfigured = driverConfig.pipe(filter((config) => config !== null));
    isSignedOn
      .pipe(
        switchMap((isOn) => {
          if (!isOn) {
            // Nobody takes the answers any more.
            this.withdrawAll();
            return EMPTY;
          }
          return merge(
            this.offerMessage.pipe(map((record) => ({ record, arrivedAt: this.clock.now() }))),
            this.jobUpdates.otherChanges.pipe(map((change) => ({ change }))),
          ).pipe(delayWhen(() => race(isConfigured, timer(configPatience))));
        }),
      )
      .subscribe((news) =>
        'change' in news ? this.onChange(news.change) : this.onOffer(news.record, news.arrivedAt),
      );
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
      const hasJob = await this.onTimeout(offer);
      if (offer.isWithdrawn) {
        return;
      }
      if (hasJob && this.inBackground.value) {
        this.notifications.scheduleAutoAccept(this.offerType).subscribe();
      } else if (!hasJob && !offer.isAccepted) {
        this.notifications.scheduleJobOfferExpired(this.offerType);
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
   * Sends an answer, once more if the server stays silent, and again after an outage: what was on its way then may be
   * lost, or the word that it has arrived. Gives whether the server has taken it, and tells the driver when not. About an
   * offer that is over nothing more is asked or told: the server may have taken the answer, and the driver would take the
   * word for one about the next offer.
   */
  protected async isTaken(
    offer: OpenOffer,
    send: () => ObservableInput<unknown>,
    { timeout, refusal, attempts: attemptsLeft = 2, outagePatience = 60_000 }: AnswerTerms,
  ): Promise<boolean> {
    const isOpen = () => this.openOffers.includes(offer);
    const tell = (code: ErrorCode) =>
      void (this.inBackground.value ? this.errors.showAlert(code) : this.errors.showToast(code));
    const attempts = new Subject<void>();
    // To whichever attempt: after an outage, a server may ignore or refuse the repeat.
    const answer = new ReplaySubject<boolean>(1);
    const asking = merge(attempts, this.reconnection.reconnected.pipe(filter(isOpen)))
      .pipe(
        mergeMap(send),
        map(() => true),
      )
      .subscribe(answer);
    // The server has the whole time again once the link is back.
    const silence = this.websocket.reopened.pipe(
      startWith(undefined),
      switchMap(() => timer(answerTimeout)),
      map(() => false),
    );
    try {
      for (;;) {
        attempts.next();
        if ((await firstValue(race(answer, silence))) || !isOpen()) {
          return true;
        }
        this.logger.warn('isTaken', 'No answer', offer.job.value.id);
        const isWaitingForLink =
          this.websocket.readyState.value !== LinkState.OPEN &&
          this.clock.now() < offer.arrivedAt + outagePatience;
        attemptsLeft -= isWaitingForLink ? 0 : 1;
        if (attemptsLeft < 1) {
          tell(timeout);
          return false;
        }
        // The link may hang, and would hold up the next request too.
        this.reconnection.reconnect().catch(() => undefined);
      }
    } catch (error) {
      this.logger.warn('isTaken', error);
      if (isOpen()) {
        tell(refusal);
      }
      return false;
    } finally {
      asking.unsubscribe();
    }
  }

  private onOffer(record: JobRecord, arrivedAt: number): void {
    const known = this.openOffers.find(({ job }) => job.value.id === record.id);
    if (known) {
      known.job.offerAgain(record);
      return;
    }
    const config = this.appState.driverConfig.value;
    if (!config) {
      this.logger.error('onOffer', 'No settings to show the offer by', record.id);
      return;
    }
    if (!this.isForDriver(record)) {
      return;
    }
    const offer: OpenOffer = {
      job: new JobOnOffer(record, config),
      config,
      arrivedAt,
      expiresAt: Infinity,
      isAutoAccepted: false,
      rejectConsequence: 'none',
    };
    this.openOffers = [...this.openOffers, offer];
    this.markNewest();
    this.present(offer).catch((error: unknown) => {
      this.logger.error('present', record.id, error);
      void this.end(offer);
    });
  }

  private onChange(change: JobChange): void {
    const offer = this.openOffers.find(({ job }) => concernsJob(job.value, change));
    if (!offer) {
      return;
    }
    const cancellation = offer.job.change(change);
    if (!cancellation) {
      // It gets another number when it joins others.
      this.markNewest();
      return;
    }
    const { isSettled } = offer;
    offer.isWithdrawn = true;
    this.limits.onWithdrawal(offer.rejectConsequence);
    void this.end(offer);
    if (offer.isAccepted) {
      void this.cancelAlert.present(cancellation);
      if (!isOnJob(this.appState.driverStatus.value)) {
        this.appState.setDriverStatus({ wantsPromotion: cancellation.shouldPromote, notify: true });
      }
    } else if (!isSettled) {
      this.notifications.tellOfWithdrawal(cancellation.reason);
    }
  }

  private async present(offer: OpenOffer): Promise<void> {
    const { config, arrivedAt } = offer;
    offer.isAutoAccepted = await this.isAutoAccepted(offer.job.value);
    offer.expiresAt = arrivedAt + 1000 * this.timeAllowed(config.jobConfig, offer.isAutoAccepted);
    offer.rejectConsequence = this.rejectConsequence(config.jobConfig);
    if (offer.isSettled) {
      return;
    }
    this.supersedeOthers(offer);
    this.limits.onOffer(offer.rejectConsequence, config.jobConfig);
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

  private supersedeOthers(newest: OpenOffer): void {
    const before = this.openOffers.slice(0, this.openOffers.indexOf(newest));
    for (const older of before.filter(({ isSettled }) => !isSettled)) {
      this.logger.warn('supersedeOthers', 'Another offer takes the place of', older.job.value.id);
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
      this.logger.error('settle', offer.job.value.id, error);
    } finally {
      await this.end(offer);
    }
  }

  private async end(offer: OpenOffer): Promise<void> {
    offer.isSettled = true;
    offer.call?.unsubscribe();
    this.openOffers = this.openOffers.filter((other) => other !== offer);
    this.markNewest();
    await this.closeDialog(offer);
  }

  protected markNewest(): void {
    this.mark(this.openOffers.findLast(({ isTurnedDown }) => !isTurnedDown)?.job.value.id ?? 0);
  }
}
