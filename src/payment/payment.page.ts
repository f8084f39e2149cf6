import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, combineLatest, distinctUntilChanged, filter, map, switchMap } from 'rxjs';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverConfig } from '../dispatch/model/driver-config';
import { JobAlreadyCompletedError } from '../jobs/job-requests.base';
import { JobUpdateService } from '../jobs/job-update.service';
import { isPaidByBookedCard } from '../jobs/messages/job-complete-message';
import { ActiveJob, AuthFailureAction, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import { fleetCurrency, formatCurrency } from '../jobs/model/money';
import { LoggingService } from '../logging/logging.service';
import { needsSignature } from '../onjob/model/payment-rules';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { FontSizeDirective } from '../ui/font-size.directive';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { ChargeEntryComponent } from './charge-entry.component';
import { ChargeListComponent } from './charge-list.component';
import { CompletedJobService } from './completed-job.service';
import { CardAuthError } from './model/card-auth-error';
import { PaymentAlertsController } from './payment-alerts.controller';
import { Bill, PaymentChargesService } from './payment-charges.service';
import { Signature, SignatureService } from './signature.service';

/** Tells the driver what to collect from the passenger, and ends the job when that is done. */
@Component({
  selector: 'app-payment',
  imports: [
    ButtonFooterComponent,
    ChargeEntryComponent,
    ChargeListComponent,
    CommonHeaderComponent,
    ConstrainWidthDirective,
    FontSizeDirective,
    IonButton,
    IonContent,
    IonFooter,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './payment.page.html',
  styleUrls: ['./charge-heading.css', './payment.page.css'],
})
export class PaymentPage {
  private readonly logger = inject(LoggingService).getLogger('PaymentPage');
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly charges = inject(PaymentChargesService);
  private readonly alerts = inject(PaymentAlertsController);
  private readonly errors = inject(ErrorAlertController);
  private readonly signatures = inject(SignatureService);
  private readonly completedJob = inject(CompletedJobService);
  private readonly translate = inject(TranslateService);
  /** A page keeps its address for life. */
  private readonly address = inject(Router).url;

  /** Absent until the charges are known. */
  protected readonly bill = signal<Bill | undefined>(undefined);
  protected readonly currencyCode = computed(() => fleetCurrency(this.bill()?.config.countryCode));
  protected readonly total = computed(() => formatCurrency(this.bill()?.total ?? 0, this.currencyCode()));
  private readonly paymentMethod = computed(() => this.bill()?.job.paymentMethod);
  protected readonly isCardJob = computed(() => this.paymentMethod() === PaymentMethod.CARD);
  /** Then the passenger has nothing to pay here, and the fleet keeps the price to itself. */
  protected readonly isHidingCardJobAccountCharges = computed(
    () => this.isCardJob() && !!this.bill()?.config.jobConfig.hideCreditCardAccountCharges,
  );
  protected readonly isAValidVariableChargeTotal = computed(() => {
    const { config, variableCharges } = this.bill() ?? {};
    return (
      this.paymentMethod() !== PaymentMethod.CASH ||
      !config?.jobConfig.mustEnterFareForCashJobs ||
      !!variableCharges?.every(({ amount }) => amount !== undefined)
    );
  });

  private readonly authFailureAction = signal(AuthFailureAction.NONE);
  protected readonly shouldShowCardRetryBtn = computed(
    () => this.isCardJob() && this.authFailureAction() === AuthFailureAction.TRY_AGAIN,
  );

  /** From the tap that completes the job, unless that fails. */
  private readonly completion = new BehaviorSubject(false);
  protected readonly isCompleted = toSignal(this.completion, { requireSync: true });

  private layout?: Promise<Bill>;
  private isPaying = false;
  /** Whoever has signed need not do so again, whatever goes wrong after that. */
  private signature: Signature | null = null;

  constructor() {
    combineLatest([this.deviceStore.activeJob, inject(AppStateService).driverConfig, this.completion])
      .pipe(
        map(([job, config, isCompleting]) =>
          job?.jobProgression === JobProgression.PAY && config && !isCompleting ? { job, config } : null,
        ),
        filter((state) => state !== null),
        // The position is written into the job every second.
        distinctUntilChanged((a, b) => isPricedAlike(a.job, b.job)),
        switchMap(({ job, config }) => (this.layout = this.layOut(job, config))),
        takeUntilDestroyed(),
      )
      .subscribe((bill) => this.show(bill));
  }

  protected enter(id: number, amount: number): void {
    this.bill.update((bill) => bill && this.charges.withAmount(bill, id, amount));
  }

  /** The driver has the money, or need not take any. One tap at a time. */
  protected async onCashSelected(): Promise<void> {
    if (this.isPaying || !this.isAValidVariableChargeTotal()) {
      return;
    }
    this.isPaying = true;
    try {
      await this.pay();
    } finally {
      this.isPaying = false;
    }
  }

  private async layOut(active: ActiveJob, config: DriverConfig): Promise<Bill> {
    const job = this.charges.prepareJob(active, config);
    const distance = await this.charges.finalDistance(job);
    return this.charges.makeBill(job, config, distance, this.bill()?.variableCharges);
  }

  private show(bill: Bill): void {
    const isFirst = !this.bill();
    if (bill.job.paymentMethod !== this.paymentMethod()) {
      this.authFailureAction.set(bill.job.authFailureAction);
    }
    this.bill.set(bill);
    const isNew = isFirst && this.authFailureAction() === AuthFailureAction.NONE;
    if (isNew && this.isQuickComplete(bill)) {
      void this.onCashSelected();
    }
  }

  /** Whether there is nothing for the driver to see or do here. */
  private isQuickComplete({ variableCharges }: Bill): boolean {
    return variableCharges.length === 0 && this.isHidingCardJobAccountCharges();
  }

  private async pay(): Promise<void> {
    const job = this.bill()?.job;
    if (!job) {
      return;
    }
    if (isPaidByBookedCard(job) && this.authFailureAction() === AuthFailureAction.PAY_CASH) {
      await this.alerts.displayWaitForCashConversionMsg(job);
      return;
    }
    if (needsSignature(job) && !this.signature) {
      this.signature = await this.signatures.navigateToSignature(this.address, job);
      if (!this.signature) {
        return;
      }
    }
    await this.completeJob();
  }

  private async completeJob(): Promise<void> {
    // What the control centre has changed may still be on its way into the bill.
    await this.layout;
    const bill = this.bill();
    if (!bill) {
      return;
    }
    const { job } = bill;
    const { signData, name } = (needsSignature(job) && this.signature) || {};
    this.completion.next(true);
    try {
      await this.jobUpdates.completePayment(job, this.charges.quantitiesForJobComplete(job), signData, name);
    } catch (error) {
      this.logger.warn('completeJob', error);
      if (error instanceof JobAlreadyCompletedError) {
        await this.completedJob.resumeJob(job);
      } else {
        this.completion.next(false);
        await this.onFailure(job, error);
      }
      return;
    }
    await this.completedJob.postCompleteJob(bill);
  }

  private async onFailure(job: ActiveJob, error: unknown): Promise<void> {
    if (!(error instanceof CardAuthError)) {
      if (await this.alerts.displayError(job, error)) {
        await this.completeJob();
      }
      return;
    }
    const answer = await this.alerts.displayCardError(job, error.message);
    if (answer === 'try-again') {
      this.choose(job, AuthFailureAction.TRY_AGAIN);
    } else if (answer === 'pay-cash') {
      await this.requestCash(job);
    }
  }

  /** Only the control centre can make a card job a cash job. */
  private async requestCash(job: ActiveJob): Promise<void> {
    this.choose(job, AuthFailureAction.PAY_CASH);
    const request = this.translate.instant('jobPayment.cardPayment.convertToCashByOffice') as string;
    try {
      await this.jobUpdates.sendCashConversionRequest(job.id, request);
    } catch (error) {
      this.logger.warn('requestCash', error);
      this.choose(job, AuthFailureAction.NONE);
      await this.errors.showToast(ErrorCode.MESSAGE_NOT_SENT);
      return;
    }
    await this.alerts.displayWaitForCashConversionMsg(job);
  }

  /** Kept with the job, for a driver who comes back to the page. */
  private choose(job: ActiveJob, authFailureAction: AuthFailureAction): void {
    this.authFailureAction.set(authFailureAction);
    this.deviceStore.updateActiveJob(job, { authFailureAction });
  }
}

/** Whatever the control centre changes may change the price. */
function isPricedAlike(a: ActiveJob, b: ActiveJob): boolean {
  return a.generationId === b.generationId && a.paymentMethod === b.paymentMethod;
}
