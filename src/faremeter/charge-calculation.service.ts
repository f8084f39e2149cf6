import { inject, Injectable } from '@angular/core';
import { Decimal } from 'decimal.js';
import { getPreciseDistance } from 'geolib';

import { AppStateService } from '../app/state/app-state.service';
import { ActiveJob } from '../jobs/model/active-job';
import {
  Charge,
  ChargeBasis,
  ChargeCalculator,
  ChargeParty,
  ChargeRounding,
  isSameName,
} from '../jobs/model/charge';
import type { JobConfig } from '../jobs/model/job-config';
import { JobDisplayHelpers } from '../jobs/model/job-display-helpers';
import { LocationEventFilter, LocationProvider } from '../location/location-provider';
import { LoggingService } from '../logging/logging.service';
import { execFormula, FormulaFormat, round } from './model/charge-formula';

/** The quantity of the charge at an index of the list that is totalled. */
export interface ChargeQuantity {
  readonly id: number;
  readonly amount?: number;
}

/** A charge whose quantity the driver enters. */
export interface VariableCharge extends ChargeQuantity {
  readonly description: string | undefined;
  readonly units: string | undefined;
}

export interface PassengerPrice {
  readonly charges: readonly Charge[];
  readonly total: number;
}

const METRES_PER_MILE = 1609.344;

/** The smallest amount of money. */
const PENNY = { interval: 0.01, type: ChargeRounding.ROUND };

/** Where each party's part of a charge stands. */
const parties = {
  [ChargeParty.DRIVER]: { rate: 'driverRate', rounding: 'driverRounding', result: 'driverResult' },
  [ChargeParty.PASSENGER]: { rate: 'passengerRate', rounding: 'passengerRounding', result: 'paxResult' },
  [ChargeParty.ACCOUNT]: { rate: 'accountRate', rounding: 'accountRounding', result: 'accountResult' },
} as const;

/** What is worked out on the other charges. */
const addedLater = [ChargeBasis.SURCHARGE, ChargeBasis.VOUCHER, ChargeBasis.CREDIT_CARD_SURCHARGE];

const zero = new Decimal(0);

/** Works out a job's money from its charges. Amounts are in the fleet's currency. */
@Injectable({ providedIn: 'root' })
export class ChargeCalculationService implements ChargeCalculator {
  private readonly logger = inject(LoggingService).getLogger('ChargeCalculationService');
  private readonly appState = inject(AppStateService);
  private readonly location = inject(LocationProvider);

  /** What a charge comes to for one party. The charge keeps the result, and the quantity that it stands for. */
  calculateCharge(charge: Charge, quantity: number, party: ChargeParty): number {
    const fields = parties[party];
    let rate = charge[fields.rate];
    if (!Number.isFinite(rate)) {
      this.logger.error('calculateCharge', `invalid rate for charge ${charge.name} detected`);
      rate = 0;
    }
    const amount = new Decimal(this.baseAmount(charge, quantity)).times(rate);
    const result = round(round(amount, charge[fields.rounding]), PENNY);
    charge[fields.result] = result;
    return result;
  }

  /**
   * What a list of charges comes to for one party. Surcharges are worked out on what stands before them,
   * vouchers then take from the total, and the surcharge for a card comes last. The fleet's standard charges
   * bear no surcharge, and a voucher uses them up only after all others.
   */
  calculateTotal(
    charges: readonly Charge[] | null | undefined,
    quantities: readonly ChargeQuantity[],
    party: ChargeParty,
  ): number {
    const own = { passenger: zero, account: zero };
    const standard = { passenger: zero, account: zero };
    let driver = zero;
    let voucherBase = zero;

    const add = (charge: Charge, quantity: number) => {
      const sums = charge.chargeBasis === ChargeBasis.FLAT_RATE && charge.isStdCharge ? standard : own;
      const passenger = this.calculateCharge(charge, quantity, ChargeParty.PASSENGER);
      const account = this.calculateCharge(charge, quantity, ChargeParty.ACCOUNT);
      sums.passenger = sums.passenger.plus(passenger);
      sums.account = sums.account.plus(account);
      voucherBase = voucherBase.plus(passenger).plus(Math.max(0, account));
      if (party === ChargeParty.DRIVER && charge.chargeBasis !== ChargeBasis.VOUCHER) {
        driver = driver.plus(this.calculateCharge(charge, quantity, ChargeParty.DRIVER));
      }
    };
    const addAll = (isDue: (basis: ChargeBasis) => boolean, defaultQuantity: () => Decimal) => {
      charges?.forEach((charge, index) => {
        if (isDue(charge.chargeBasis)) {
          add(charge, quantities.find(({ id }) => id === index)?.amount || defaultQuantity().toNumber());
        }
      });
    };
    const ownTotal = () => own.passenger.plus(own.account);

    addAll(
      (basis) => !addedLater.includes(basis),
      () => zero,
    );
    addAll((basis) => basis === ChargeBasis.SURCHARGE, ownTotal);
    for (const charge of charges ?? []) {
      if (charge.chargeBasis === ChargeBasis.VOUCHER) {
        add(charge, voucherBase.toNumber());
      }
    }
    for (const payer of ['passenger', 'account'] as const) {
      if (own[payer].lt(0)) {
        standard[payer] = Decimal.max(0, standard[payer].plus(own[payer]));
        own[payer] = zero;
      }
    }
    addAll((basis) => basis === ChargeBasis.CREDIT_CARD_SURCHARGE, ownTotal);

    const totals = {
      [ChargeParty.DRIVER]: driver,
      [ChargeParty.PASSENGER]: own.passenger.plus(standard.passenger),
      [ChargeParty.ACCOUNT]: own.account.plus(standard.account),
    };
    return round(totals[party], PENNY);
  }

  /** Adds to the given quantities those that the phone has measured. A given one goes before a measured one. */
  getChargeQuantities(
    charges: readonly Charge[] | null | undefined,
    quantities: readonly ChargeQuantity[],
    distanceMetres: number,
    waitingMinutes: number,
  ): ChargeQuantity[] {
    const miles = new Decimal(distanceMetres).div(METRES_PER_MILE).toDecimalPlaces(1, Decimal.ROUND_DOWN);
    const measured = (charge: Charge): number | undefined => {
      if (charge.chargeBasis === ChargeBasis.DEVICE_DISTANCE && !charge.isInactiveFMCharge) {
        return miles.toNumber();
      }
      if (charge.chargeBasis === ChargeBasis.DEVICE_WAITING_TIME) {
        return round(waitingMinutes, { interval: 0.01, type: ChargeRounding.ROUND });
      }
      return this.isValidFareMeterCharge(charge) ? charge.quantity : undefined;
    };
    return [
      ...quantities,
      ...(charges ?? [])
        .map((charge, id) => ({ id, amount: measured(charge) }))
        .filter(({ amount }) => amount !== undefined),
    ];
  }

  /**
   * The job's charges with what each comes to for the passenger as the journey stands, and their total. The fleet's
   * own charges are among them where the job takes them; what the driver has yet to enter counts as 0.
   */
  priceForPassenger(job: ActiveJob, config: JobConfig | undefined): PassengerPrice {
    const { charges } = job.copyWithAddedCharges(JobDisplayHelpers.standardChargesOf(job, config));
    const quantities = this.getChargeQuantities(job.charges, [], job.distance, job.waitingTime);
    const total = this.calculateTotal(charges, quantities, ChargeParty.PASSENGER);
    return { charges: charges ?? [], total };
  }

  /**
   * A row for each charge that the driver enters, with what was entered before for a charge of that name, or stood on
   * the meter before the app was restarted.
   */
  getVariableCharges(
    charges: readonly Charge[] | null | undefined,
    previous: readonly VariableCharge[] = [],
  ): VariableCharge[] {
    return (charges ?? []).flatMap((charge, id) =>
      charge.chargeBasis === ChargeBasis.ENTERED_BY_DRIVER && !charge.isInactiveFMCharge
        ? [
            {
              id,
              description: charge.name,
              units: charge.units,
              amount:
                previous.find(({ description }) => isSameName(description, charge.name))?.amount ??
                (charge.isFareMeterCharge ? lastFare(charges ?? []) : undefined),
            },
          ]
        : [],
    );
  }

  /** The meter has written its fare into this charge. */
  isValidFareMeterCharge(charge: Pick<Charge, 'chargeBasis' | 'isFareMeterCharge'>): boolean {
    return !!charge.isFareMeterCharge && charge.chargeBasis === ChargeBasis.FLAT_RATE;
  }

  /** The meter has written into this charge what it ran up on a tariff that is no longer in use. */
  isValidInactiveFMCharge(charge: Pick<Charge, 'chargeBasis' | 'isInactiveFMCharge'>): boolean {
    return !!charge.isInactiveFMCharge && charge.chargeBasis === ChargeBasis.FLAT_RATE;
  }

  /** The job's metres up to where the driver is now. Fails when the phone finds no position in time. */
  async calculateFinalDistance(job: ActiveJob): Promise<number> {
    const position = await this.location.getCurrentPosition(LocationEventFilter.ANY_EVENT, { timeout: 2000 });
    return job.distance + (position && job.lastPosition ? getPreciseDistance(job.lastPosition, position) : 0);
  }

  /** A copy of the job whose charges have their results, as far as they are known before the journey. */
  getCalculatedJobChargesForDriverNotes(job: ActiveJob): ActiveJob {
    const copy = job.copy();
    const quantities = this.getChargeQuantities(copy.charges, [], 0, 0);
    this.calculateTotal(copy.charges, quantities, ChargeParty.PASSENGER);
    return copy;
  }

  private baseAmount(charge: Charge, quantity: number): number {
    if (charge.isInactiveFMCharge && charge.chargeBasis !== ChargeBasis.FLAT_RATE) {
      // The passenger does not ride on this tariff.
      charge.quantity = 0;
      return 0;
    }
    switch (charge.chargeBasis) {
      case ChargeBasis.FLAT_RATE:
        if (charge.isFareMeterCharge || charge.isInactiveFMCharge) {
          return charge.quantity ?? 0;
        }
        charge.quantity = 1;
        break;
      case ChargeBasis.ENTERED_BY_DRIVER:
      case ChargeBasis.DEVICE_DISTANCE:
      case ChargeBasis.DEVICE_WAITING_TIME:
      case ChargeBasis.VOUCHER:
      case ChargeBasis.SURCHARGE:
      case ChargeBasis.CREDIT_CARD_SURCHARGE:
        charge.quantity = quantity;
        break;
      default:
        return 0;
    }
    return execFormula(charge.formula, charge.quantity, this.formulaFormat, (rest) =>
      this.logger.error('extract', `invalid format for formula ${rest}`),
    );
  }

  private get formulaFormat(): FormulaFormat {
    return ['LUX', 'DEU'].includes(this.appState.driverConfig.value?.countryCode ?? '')
      ? { decimalSeparator: ',', fieldSeparator: ')' }
      : { decimalSeparator: '.', fieldSeparator: ',' };
  }
}

/** What stood on the meter, on whatever tariffs: the driver enters the fare of the whole journey as one. */
function lastFare(charges: readonly Charge[]): number | undefined {
  const fares = charges
    .filter((charge) => charge.isFareMeterCharge || charge.isInactiveFMCharge)
    .flatMap(({ quantity }) => quantity ?? []);
  return fares.length > 0 ? Decimal.sum(...fares).toNumber() : undefined;
}
