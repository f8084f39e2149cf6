import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { DriverConfig } from '../dispatch/model/driver-config';
import { ChargeCalculationService, VariableCharge } from '../faremeter/charge-calculation.service';
import { FareMeterService } from '../faremeter/fare-meter.service';
import { ActiveJob, PaymentMethod } from '../jobs/model/active-job';
import { Charge, ChargeBasis, ChargeParty } from '../jobs/model/charge';
import { JobDisplayHelpers } from '../jobs/model/job-display-helpers';
import { LoggingService } from '../logging/logging.service';

/** What a charge comes to for the passenger. */
export interface PaymentChargeRow {
  /** The charge's place in the job's list. */
  readonly id: number;
  readonly description: string | undefined;
  readonly amount: number;
}

/** What a job costs its passenger. It stays as it is: what the driver enters makes a new one. */
export interface Bill {
  /** A copy of the active job, whose charges have the results. */
  readonly job: ActiveJob;
  readonly config: DriverConfig;
  /** Metres. */
  readonly distance: number;
  /** What the driver enters. */
  readonly variableCharges: readonly VariableCharge[];
  readonly total: number;
  readonly fareMeterCharges: readonly PaymentChargeRow[];
  readonly fixedCharges: readonly PaymentChargeRow[];
  /** On the other charges, with what vouchers take off and cards add. */
  readonly surcharges: readonly PaymentChargeRow[];
}

const { ENTERED_BY_DRIVER, CREDIT_CARD_SURCHARGE, SURCHARGE, DEVICE_DISTANCE, DEVICE_WAITING_TIME, VOUCHER } =
  ChargeBasis;

const surchargeBases = [SURCHARGE, VOUCHER, CREDIT_CARD_SURCHARGE];
/** What the fleet cannot work out without the phone, and what it can on top of that. */
const measuredBases = [ENTERED_BY_DRIVER, DEVICE_WAITING_TIME, DEVICE_DISTANCE];
const reportedBases = [...measuredBases, CREDIT_CARD_SURCHARGE, VOUCHER];

const maxAmount = 99_999_999;

/** Works out what the passenger is asked for, and what the server is told of it. */
@Injectable({ providedIn: 'root' })
export class PaymentChargesService {
  private readonly logger = inject(LoggingService).getLogger('PaymentChargesService');
  private readonly calculation = inject(ChargeCalculationService);
  private readonly fareMeter = inject(FareMeterService);
  private readonly alerts = inject(AlertPresenterService);

  /** The job with the metered fare, and with the fleet's own charges where it takes them. */
  prepareJob(active: ActiveJob, { jobConfig }: DriverConfig): ActiveJob {
    const job = active.copyWithAddedCharges(JobDisplayHelpers.standardChargesOf(active, jobConfig));
    this.fareMeter.retrieveFare(job);
    return job;
  }

  /** In metres. Only where it has a price is it worth the wait for the last ones. */
  async finalDistance(job: ActiveJob): Promise<number> {
    const isCharged = job.charges?.some(
      ({ chargeBasis, isInactiveFMCharge }) => chargeBasis === DEVICE_DISTANCE && !isInactiveFMCharge,
    );
    if (isCharged) {
      try {
        return await this.alerts.whileLoading('jobPayment.loadingCharges', () =>
          this.calculation.calculateFinalDistance(job),
        );
      } catch (error) {
        this.logger.error('finalDistance', 'Final distance could not be calculated', error);
      }
    }
    return job.distance;
  }

  /** What the driver entered before stays with the charges of the same name. */
  makeBill(
    job: ActiveJob,
    config: DriverConfig,
    distance: number,
    entered?: readonly VariableCharge[],
  ): Bill {
    return this.priced({
      job,
      config,
      distance,
      variableCharges: this.calculation.getVariableCharges(job.charges, entered),
    });
  }

  withAmount(bill: Bill, id: number, amount: number): Bill {
    const variableCharges = bill.variableCharges.map((charge) =>
      charge.id === id ? { ...charge, amount: Math.min(amount, maxAmount) } : charge,
    );
    return this.priced({ ...bill, variableCharges });
  }

  /** The same journey when it is paid at the card terminal, for which the fleet may have charges of its own. */
  cardBill({ job, config, distance, variableCharges }: Bill): Bill {
    const { chipAndPin } = config.jobConfig.standardCharges;
    const cardJob = job.copyWithAddedCharges(job.shouldUseStandardCharges ? chipAndPin : undefined);
    cardJob.paymentMethod = PaymentMethod.CARD;
    cardJob.usingChipAndPinAuth = true;
    return this.makeBill(cardJob, config, distance, variableCharges);
  }

  driverTotal(bill: Bill): number {
    return this.totalFor(ChargeParty.DRIVER, bill);
  }

  /** The charges whose quantities the server needs to price the job as the app did. */
  quantitiesForJobComplete({ charges }: ActiveJob): Charge[] {
    const isMeasured = charges?.some(
      ({ chargeBasis, isFareMeterCharge }) => measuredBases.includes(chargeBasis) || isFareMeterCharge,
    );
    return (charges ?? []).filter(
      ({ chargeBasis, isFareMeterCharge, isInactiveFMCharge }) =>
        reportedBases.includes(chargeBasis) ||
        isFareMeterCharge ||
        isInactiveFMCharge ||
        (chargeBasis === SURCHARGE && isMeasured),
    );
  }

  private priced(entries: Pick<Bill, 'job' | 'config' | 'distance' | 'variableCharges'>): Bill {
    const total = this.totalFor(ChargeParty.PASSENGER, entries);
    const rows = (isShown: (charge: Charge) => boolean) =>
      (entries.job.charges ?? []).flatMap((charge, id) =>
        isShown(charge) ? [{ id, description: charge.name, amount: charge.paxResult ?? 0 }] : [],
      );
    const isMetered = (charge: Charge) =>
      this.calculation.isValidFareMeterCharge(charge) || this.calculation.isValidInactiveFMCharge(charge);
    return {
      ...entries,
      total,
      fareMeterCharges: rows(
        (charge) => isMetered(charge) && (!!charge.isFareMeterCharge || !!charge.paxResult),
      ),
      fixedCharges: rows(
        (charge) =>
          !!charge.paxResult &&
          !isMetered(charge) &&
          ![ENTERED_BY_DRIVER, ...surchargeBases].includes(charge.chargeBasis),
      ),
      surcharges: surchargeBases.flatMap((basis) =>
        rows(({ chargeBasis, paxResult }) => chargeBasis === basis && !!paxResult),
      ),
    };
  }

  private totalFor(
    party: ChargeParty,
    { job, distance, variableCharges }: Pick<Bill, 'job' | 'distance' | 'variableCharges'>,
  ): number {
    const quantities = this.calculation.getChargeQuantities(
      job.charges,
      variableCharges,
      distance,
      job.waitingTime,
    );
    return this.calculation.calculateTotal(job.charges, quantities, party);
  }
}
