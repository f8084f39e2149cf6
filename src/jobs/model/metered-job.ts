import type { DriverConfig } from '../../dispatch/model/driver-config';
import { Charge, ChargeBasis, isSameName, setFare } from './charge';
import { splitTariff } from './fare-meter-tariff';
import { JobFields } from './job-fields';
import { FareMeterTariff, JobProgression } from './job-record';
import { currencySymbol } from './money';

/**
 * A job as the fare meter sees it. The meter runs one of the job's charges: the one that is named like a tariff
 * which the job allows.
 */
export abstract class MeteredJob extends JobFields {
  /**
   * Prepares a job for the meter. Where the driver selects the tariff and there are several, they are put on
   * offer, and only a tariff that was selected before is taken into use.
   */
  setFMSettings(config: DriverConfig, isSelectingTariff = false): void {
    const isMetered =
      !config.hasSimpleTaximeter &&
      (config.fareMeterConfig.fareMeterEnabled || !!this.umbrellaForceFareMeter);
    this.prepareMeter(isMetered, isSelectingTariff, currencySymbol(config.countryCode));
  }

  /**
   * Prepares a job that takes the place of the given one, with the meter or without as before: the fleet may have set
   * something else since.
   */
  keepFMSettings(before: MeteredJob, symbol: string): void {
    for (const charge of this.charges ?? []) {
      // A price that the office has fixed since is none for the meter.
      charge.isValidFMCharge ||=
        charge.chargeBasis === ChargeBasis.ENTERED_BY_DRIVER &&
        before.charges?.some(({ name, isValidFMCharge }) => isValidFMCharge && isSameName(name, charge.name));
    }
    // On offer, or chosen from there.
    const isSelectingTariff = !!before.availableFMTariffs?.length || !!before.selectedTariff;
    const metered = before.fareMeterCharge;
    const inUse = metered && this.charges?.find(({ name }) => isSameName(name, metered.name));
    // Nor does the meter go on with the charge of another tariff then.
    const isFixed = !!inUse && !canRunMeter(inUse, symbol);
    this.prepareMeter(!isFixed && (isSelectingTariff || !!metered), isSelectingTariff, symbol);
  }

  private prepareMeter(isWanted: boolean, isSelectingTariff: boolean, symbol: string): void {
    const tariffs = this.fmTariffs ?? [];
    const isMetered = isWanted && !this.isSharedJob && this.movements?.length === 1;

    this.availableFMTariffs = [];
    if (isMetered && isSelectingTariff && tariffs.length > 1) {
      this.availableFMTariffs = tariffs.filter((tariff) => bandsOf(tariff)).map(withOwnWaitingTime);
      if (
        this.selectedTariff &&
        (this.markChargeForFareMeter(this.selectedTariff, symbol) ||
          this.findFirstValidTariffForFareMeter(symbol))
      ) {
        this.removeUnusedFMCharges(this.fareMeterCharge?.name);
      }
    } else if (isMetered) {
      this.findFirstValidTariffForFareMeter(symbol);
    }
    if (!isMetered || !isSelectingTariff) {
      this.selectedTariff = null;
    }
  }

  /** Takes the first tariff into use that one of the job's charges can run on. */
  findFirstValidTariffForFareMeter(symbol: string): boolean {
    return (this.fmTariffs ?? []).some((tariff) => this.markChargeForFareMeter(tariff, symbol));
  }

  /** Makes the charge that is named like the tariff the meter's, unless the meter has one already. */
  markChargeForFareMeter(tariff: FareMeterTariff, symbol: string): boolean {
    if (this.fareMeterCharge) {
      return true;
    }
    const named = bandsOf(tariff);
    const charge = this.chargeFor(tariff, symbol);
    if (!named || !charge) {
      return false;
    }
    takeMeteredFare(charge);
    charge.isFareMeterCharge = true;
    charge.isValidFMCharge = true;
    charge.isInactiveFMCharge = false;
    charge.formula = '';
    this.fareMeterTariffDefinition = {
      defaultTariff: named.bands,
      waitingTimeTariff: waitingBandsOf(tariff),
    };
    this.selectedTariff = tariff;
    return true;
  }

  /** The charge that is named like the tariff, if the meter can run it. */
  chargeFor(tariff: FareMeterTariff, symbol: string): Charge | undefined {
    const named = bandsOf(tariff);
    const charge = named && this.charges?.find(({ name }) => isSameName(name, named.name));
    return charge && canRunMeter(charge, symbol) ? charge : undefined;
  }

  /** Puts the charges of the other tariffs aside while the driver may still change to them, or drops them. */
  removeUnusedFMCharges(tariffInUse: string | undefined): void {
    const others = (this.availableFMTariffs ?? [])
      .map((tariff) => bandsOf(tariff)?.name)
      .filter((name) => name && !isSameName(name, tariffInUse?.trim()));
    if (this.canFareMeterTariffChangeMidJob) {
      for (const other of others) {
        const charge = this.charges?.find(({ name }) => isSameName(name, other));
        if (charge) {
          // The meter may have run it before the server listed it anew.
          takeMeteredFare(charge);
          charge.isInactiveFMCharge = true;
        }
      }
    } else {
      this.charges = this.charges?.filter(({ name }) => !others.some((other) => isSameName(name, other)));
    }
  }

  /** Takes over the fare from the charges as they were before an update: at the payment the meter may be out. */
  keepFare(before: readonly Charge[] | null | undefined): void {
    for (const charge of this.charges ?? []) {
      const { originalChargeBasis, quantity = 0 } =
        before?.find(({ name }) => isSameName(name, charge.name)) ?? {};
      if (originalChargeBasis !== undefined && (charge.isFareMeterCharge || charge.isInactiveFMCharge)) {
        setFare(charge, quantity);
      }
    }
  }

  /** Whether a passenger is, or was, on board, who may have the driver wait at a further stop. */
  get hasPassenger(): boolean {
    return this.jobProgression >= JobProgression.POB || this.currentDestinationIndex > 0;
  }

  /** The charge that the meter runs. */
  get fareMeterCharge(): Charge | undefined {
    return this.charges?.find((charge) => charge.isFareMeterCharge);
  }
}

function canRunMeter(charge: Charge, symbol: string): boolean {
  return (
    !!charge.isValidFMCharge ||
    (charge.chargeBasis === ChargeBasis.ENTERED_BY_DRIVER && charge.units === symbol) ||
    isPricedByDistance(charge)
  );
}

function isPricedByDistance({ chargeBasis, formula, passengerRate }: Charge): boolean {
  return chargeBasis === ChargeBasis.DEVICE_DISTANCE && (!!formula || passengerRate > 0);
}

/** What the meter gives is the passenger's amount; the others keep their ratio to it. */
function takeMeteredFare(charge: Charge): void {
  if (!isPricedByDistance(charge)) {
    return;
  }
  charge.chargeBasis = ChargeBasis.ENTERED_BY_DRIVER;
  charge.isValidFMCharge = true;
  if (!charge.formula) {
    charge.driverRate /= charge.passengerRate;
    charge.accountRate /= charge.passengerRate;
    charge.passengerRate = 1;
  }
}

function bandsOf(tariff: FareMeterTariff): ReturnType<typeof splitTariff> {
  return splitTariff(tariff.defaultTariff);
}

/** The bands for waiting time, unless they are another tariff's. */
function waitingBandsOf(tariff: FareMeterTariff): string | null {
  const waiting = splitTariff(tariff.waitingTimeTariff);
  return waiting && isSameName(waiting.name, bandsOf(tariff)?.name) ? waiting.bands : null;
}

function withOwnWaitingTime(tariff: FareMeterTariff): FareMeterTariff {
  return { ...tariff, waitingTimeTariff: waitingBandsOf(tariff) && tariff.waitingTimeTariff };
}
