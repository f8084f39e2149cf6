import {
  afterRenderEffect,
  Component,
  computed,
  inject,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { combineLatest, distinctUntilChanged, filter, map, switchMap } from 'rxjs';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { jobPage } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverConfig } from '../dispatch/model/driver-config';
import { FareMeterService } from '../faremeter/fare-meter.service';
import { FareMeterRunState } from '../faremeter/model/fare-meter-reading';
import { TariffPickerService } from '../faremeter/tariff-picker.service';
import { isPaidByBookedCard } from '../jobs/messages/job-complete-message';
import { ActiveJob, AuthFailureAction, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import { JobDisplayHelpers } from '../jobs/model/job-display-helpers';
import { fleetCurrency, formatCurrency } from '../jobs/model/money';
import { WaitAndReturnService } from '../jobrequests/wait-and-return.service';
import { isPayableByCard, needsSignature } from '../onjob/model/payment-rules';
import { Platform } from '../platform/platform';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { FontSizeDirective } from '../ui/font-size.directive';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { ChargeEntryComponent } from './charge-entry.component';
import { ChargeListComponent } from './charge-list.component';
import { JobPaymentService } from './job-payment.service';
import { Bill, PaymentChargesService } from './payment-charges.service';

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
    IonContent,
    IonFooter,
    SvgIconComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  providers: [JobPaymentService],
  templateUrl: './payment.page.html',
  styleUrls: ['./charge-heading.css', './payment.page.css'],
})
export class PaymentPage implements ViewDidEnter {
  private readonly charges = inject(PaymentChargesService);
  private readonly fareMeter = inject(FareMeterService);
  private readonly tariffs = inject(TariffPickerService);
  private readonly payment = inject(JobPaymentService);
  private readonly waitAndReturn = inject(WaitAndReturnService);
  private readonly navigation = inject(NavController);
  private readonly isDevice = inject(Platform).isDevice;
  private readonly entries = viewChildren(ChargeEntryComponent);

  /** Absent until the charges are known. */
  protected readonly bill = signal<Bill | undefined>(undefined);
  protected readonly isCompleted = toSignal(this.payment.isCompleted, { requireSync: true });
  protected readonly currencyCode = computed(() => fleetCurrency(this.bill()?.config.countryCode));
  protected readonly total = computed(() => formatCurrency(this.bill()?.total ?? 0, this.currencyCode()));
  private readonly paymentMethod = computed(() => this.bill()?.job.paymentMethod);
  protected readonly paymentLabel = computed(() => JobDisplayHelpers.paymentMethodLabel(this.bill()?.job));
  protected readonly paymentIcon = computed(
    () => JobDisplayHelpers.paymentMethodIcon(this.bill()?.job) ?? '',
  );
  private readonly isCardJob = computed(() => this.paymentMethod() === PaymentMethod.CARD);
  /** A card is charged by the fleet: there is nothing to collect. */
  protected readonly heading = computed(() => {
    if (this.isCardJob()) {
      return undefined;
    }
    return this.bill()?.job.isCourier ? 'jobPayment.collectFromPax_courier' : 'jobPayment.collectFromPax';
  });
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
  /** A tap would end a cash job for nothing. The driver may want that, but hardly ever does. */
  protected readonly isFareEmpty = computed(() => {
    const { total, variableCharges = [] } = this.bill() ?? {};
    return (
      this.paymentMethod() === PaymentMethod.CASH &&
      !total &&
      variableCharges.some(({ amount }) => amount === undefined)
    );
  });
  /** The entry that makes the price, where the page opened without one: it gets the cursor. */
  protected readonly fareId = signal<number | undefined>(undefined);
  protected readonly shouldShowCardRetryBtn = computed(() => {
    const job = this.bill()?.job;
    return (
      !!job && isPaidByBookedCard(job) && this.payment.authFailureAction() === AuthFailureAction.TRY_AGAIN
    );
  });

  protected readonly isPayableByCard = computed(() => {
    const { job, config } = this.bill() ?? {};
    return !!job && !!config && isPayableByCard(job, config, this.isDevice);
  });

  protected readonly shouldShowBookReturnBtn = computed(
    () => !this.isCompleted() && !!this.bill()?.config.showBookReturn,
  );
  protected readonly shouldShowWaitAndReturnBtn = computed(
    () => !this.isCompleted() && this.waitAndReturn.canConvert(this.bill()?.job),
  );

  private readonly reading = toSignal(this.fareMeter.reading, { requireSync: true });
  protected readonly isFareMissing = computed(
    () => this.reading().isInterrupted && !!this.bill()?.variableCharges.length,
  );

  /** A journey with several drop-offs is paid at each. What is due at which, only those in the car know. */
  protected readonly isPaidBefore = computed(() => {
    const { job, total } = this.bill() ?? {};
    return (
      this.paymentMethod() === PaymentMethod.CASH &&
      !!total &&
      !!job?.movements?.[job.movementOrdinal ?? -1]?.completedAt
    );
  });

  private readonly hasEntered = signal(false);

  /** The newest bill, which may still be in the making. */
  private nextBill!: Promise<Bill>;

  constructor() {
    const { activeJob } = inject(DeviceStoreService);
    const { driverConfig } = inject(AppStateService);
    combineLatest([activeJob, driverConfig, this.payment.isCompleted])
      .pipe(
        map(([job, config, isCompleted]) =>
          job?.jobProgression === JobProgression.PAY && config && !isCompleted ? { job, config } : null,
        ),
        filter((state) => state !== null),
        // The position is written into the job every second.
        distinctUntilChanged((a, b) => isPricedAlike(a.job, b.job)),
        switchMap(({ job, config }) => (this.nextBill = this.layOut(job, config))),
        takeUntilDestroyed(),
      )
      .subscribe((bill) => this.show(bill));
    afterRenderEffect(() => {
      const fare = this.entries().find((entry) => entry.isMain());
      // On its way in, a page takes no cursor.
      if (this.hasEntered()) {
        untracked(() => fare?.focus());
      }
    });
  }

  ionViewDidEnter(): void {
    this.hasEntered.set(true);
  }

  protected enter(id: number, amount: number): void {
    this.bill.update((bill) => bill && this.charges.withAmount(bill, id, amount));
  }

  /** The driver has the money, or need not take any. */
  protected async onCashSelected(): Promise<void> {
    if (this.isAValidVariableChargeTotal()) {
      await this.payment.pay(() => this.currentBill());
    } else {
      this.focusMissingAmount();
    }
  }

  /** The passenger pays at the card terminal, which takes no payment of nothing. */
  protected async onCardSelected(): Promise<void> {
    if (this.isAValidVariableChargeTotal() && !this.isFareEmpty()) {
      await this.payment.payByCard(() => this.currentBill());
    } else {
      this.focusMissingAmount();
    }
  }

  protected onBookReturnBtn(job: ActiveJob): void {
    void this.navigation.navigateForward(`${jobPage(job)}/pay/book-return`);
  }

  protected onWaitAndReturnBtn(job: ActiveJob): void {
    void this.waitAndReturn.sendConversion(job);
  }

  private focusMissingAmount(): void {
    this.entries()
      .find(({ charge }) => charge().amount === undefined)
      ?.focus();
  }

  private async currentBill(): Promise<Bill> {
    const { nextBill } = this;
    const next = await nextBill;
    // With what the driver has entered since.
    return nextBill === this.nextBill ? (this.bill() ?? next) : this.currentBill();
  }

  private async layOut(active: ActiveJob, config: DriverConfig): Promise<Bill> {
    const job = this.charges.prepareJob(await this.tariffs.chooseMissingTariff(active), config);
    const distance = await this.charges.finalDistance(job);
    return this.charges.makeBill(job, config, distance, this.bill()?.variableCharges);
  }

  private show(bill: Bill): void {
    const isFirst = !this.bill();
    this.bill.set(bill);
    const isNew = isFirst && bill.job.authFailureAction === AuthFailureAction.NONE;
    if (isNew && this.isQuickComplete(bill)) {
      void this.onCashSelected();
    } else if (isFirst && this.isFareEmpty()) {
      this.fareId.set(bill.variableCharges.find(({ amount }) => amount === undefined)?.id);
    }
  }

  /** Whether there is nothing here for the driver to see or do: the price is the fleet's, or stood on the meter. */
  private isQuickComplete({ job, config, variableCharges }: Bill): boolean {
    const { runState, price } = this.fareMeter.reading.value;
    const isPaidByMeter =
      config.fareMeterConfig.fareMeterQuickCompleteJobsEnabled &&
      runState !== FareMeterRunState.IDLE &&
      // The driver has asked for what stood there, and surcharges have come on top.
      this.total() === formatCurrency(price, this.currencyCode()) &&
      job.paymentMethod === PaymentMethod.CASH &&
      !needsSignature(job);
    return variableCharges.length === 0 && (isPaidByMeter || this.isHidingCardJobAccountCharges());
  }
}

/** Whatever the control centre changes may change the price. */
function isPricedAlike(a: ActiveJob, b: ActiveJob): boolean {
  return a.revision === b.revision && a.paymentMethod === b.paymentMethod;
}
