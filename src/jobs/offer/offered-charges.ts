import { Charge, ChargeBasis, ChargeCalculator, ChargeParty, isSameName } from '../model/charge';
import type { JobConfig } from '../model/job-config';
import { JobDisplayHelpers } from '../model/job-display-helpers';
import { SplitMovement } from '../model/job-record';

/** A charge as the driver sees it before the answer to an offer. */
export interface OfferedCharge {
  readonly name: string | undefined;
  /** What the charge brings the driver; for one that is entered at the end, what each unit of it does. */
  readonly amount: number;
  /** The amount is known beforehand. */
  readonly isFixed: boolean;
}

/** The job's charges, and after them the fleet's own that the job lacks, as far as the fleet shows them. */
export function offeredCharges(
  job: SplitMovement,
  config: JobConfig,
  calculator: ChargeCalculator,
): readonly OfferedCharge[] {
  const own = job.charges;
  if (!config.showCharges || !own) {
    return [];
  }
  const standard = JobDisplayHelpers.standardChargesOf(job, config) ?? [];
  const missing = standard.filter(({ name }) => !own.some((charge) => isSameName(charge.name, name)));
  return [...own, ...missing]
    .filter(
      ({ chargeBasis }) =>
        chargeBasis === ChargeBasis.ENTERED_BY_DRIVER ||
        (chargeBasis === ChargeBasis.FLAT_RATE && config.showFlatCharges),
    )
    .map((charge) => offeredCharge(charge, calculator))
    .filter(({ isFixed, amount }) => !isFixed || amount > 0);
}

function offeredCharge(charge: Charge, calculator: ChargeCalculator): OfferedCharge {
  return {
    name: charge.name,
    // The calculation notes its result on the charge, and showing an offer must not change the job.
    amount: calculator.calculateCharge({ ...charge }, 1, ChargeParty.DRIVER),
    isFixed: charge.chargeBasis === ChargeBasis.FLAT_RATE,
  };
}
