import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { Charge, ChargeBasis, ChargeParty } from '../jobs/model/charge';
import { PaymentMethod, StopOrder } from '../jobs/model/job-record';
import { ObservableValue } from '../ui/streams';
import { ChargeCalculationService } from './charge-calculation.service';
import { FareMeterService } from './fare-meter.service';
import { FareMeterRunState } from './model/fare-meter-reading';

/** What the passenger of a job without a meter pays, as far as it is known. */
export interface JobFare {
  /** In the fleet's currency. */
  readonly price: number;
  /** Nothing on the way changes it. */
  readonly isFixed: boolean;
}

/** These depend on what is yet to come. */
const openBases = [
  ChargeBasis.ENTERED_BY_DRIVER,
  ChargeBasis.SURCHARGE,
  ChargeBasis.VOUCHER,
  ChargeBasis.CREDIT_CARD_SURCHARGE,
];

/** Keeps the fare of a job that runs without the meter, where the customer's order says that it is to be shown. */
@Injectable({ providedIn: 'root' })
export class OnJobFareDisplayService {
  private readonly meter = inject(FareMeterService);
  private readonly charges = inject(ChargeCalculationService);
  private readonly driverConfig = inject(AppStateService).driverConfig;

  private readonly shown = new BehaviorSubject<JobFare | null>(null);
  /** Null while there is none to show. */
  readonly fare: ObservableValue<JobFare | null> = this.shown;

  constructor() {
    inject(DeviceStoreService)
      .jobHandover.pipe(takeUntilDestroyed())
      .subscribe(() => this.reset());
  }

  /** Works the fare out for the job as it is now. */
  update(job: ActiveJob): void {
    this.shown.next(
      this.canDisplayJobFare(job)
        ? {
            price: this.charges.priceForPassenger(job, this.driverConfig.value?.jobConfig).total,
            isFixed: this.isAFixedFareJob(job),
          }
        : null,
    );
  }

  reset(): void {
    this.shown.next(null);
  }

  /** From when the driver heads for anything but a pickup. */
  private canDisplayJobFare(job: ActiveJob): boolean {
    const { paymentMethod, currentStop } = job;
    const config = this.driverConfig.value?.jobConfig;
    return (
      !!config &&
      job.showFareDuringJob &&
      this.meter.runState === FareMeterRunState.IDLE &&
      !job.isSharedJob &&
      !!currentStop &&
      currentStop.order !== StopOrder.PICKUP &&
      paymentMethod !== PaymentMethod.ACCOUNT &&
      !(paymentMethod === PaymentMethod.CARD && config.hideCreditCardAccountCharges)
    );
  }

  /** Each of the job's own charges is worth something from the start. */
  private isAFixedFareJob({ charges }: ActiveJob): boolean {
    const amount = (charge: Charge) => this.charges.calculateCharge({ ...charge }, 0, ChargeParty.PASSENGER);
    return (charges ?? []).every((charge) => !openBases.includes(charge.chargeBasis) && amount(charge) !== 0);
  }
}
