import { Decimal } from 'decimal.js';

import { Charge, isSameName, setFare } from '../../jobs/model/charge';

/** What the meter has run up for one charge. */
export interface FareBreakdownEntry {
  readonly chargeName: string;
  /** Pence, never below 0. */
  currentFare: number;
  /** The passenger's rate of the charge. */
  paxRate: number;
}

/** The metered fare by charges: each tariff has its own, and the tariff may change during a journey. */
export class FareBreakdown {
  readonly entries: FareBreakdownEntry[] = [];

  add(chargeName: string, pence: number, paxRate: number): void {
    let entry = this.entries.find((other) => isSameName(other.chargeName, chargeName));
    if (!entry) {
      entry = { chargeName, currentFare: 0, paxRate };
      this.entries.push(entry);
    }
    entry.currentFare = Math.max(0, entry.currentFare + pence);
    entry.paxRate = paxRate;
  }

  clear(): void {
    this.entries.length = 0;
  }

  /** Pence, without the rates. */
  get currentFare(): number {
    return this.entries.reduce((sum, { currentFare }) => sum + currentFare, 0);
  }

  /** What the passenger pays for it, in the fleet's currency. */
  get price(): Decimal {
    return this.entries
      .reduce(
        (sum, { currentFare, paxRate }) => sum.plus(new Decimal(currentFare).times(paxRate)),
        new Decimal(0),
      )
      .div(100);
  }

  /**
   * Writes the fare into the charges that the meter has run. What was run up for a charge that the job no longer
   * has goes to the charge in use, at the old rate.
   */
  writeTo(charges: readonly Charge[]): void {
    const inUse = charges.find((charge) => charge.isFareMeterCharge);
    if (!inUse) {
      return;
    }
    const inactive = charges.filter((charge) => charge.isInactiveFMCharge);
    inactive.forEach((charge) => setFare(charge, 0));

    let fare = new Decimal(0);
    for (const { chargeName, currentFare, paxRate } of this.entries) {
      const own = inactive.find(({ name }) => isSameName(name, chargeName));
      if (isSameName(inUse.name, chargeName)) {
        fare = fare.plus(currentFare);
      } else if (own) {
        setFare(own, new Decimal(currentFare).div(100).toNumber());
      } else {
        fare = fare.plus(new Decimal(currentFare).times(paxRate || 1).div(inUse.passengerRate || 1));
      }
    }
    setFare(inUse, fare.div(100).toNumber());
  }
}
