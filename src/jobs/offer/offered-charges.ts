import { Charge, ChargeBasis, ChargeCalculator, ChargeParty, isSameName } from '../model/charge';
import { splitTariff } from '../model/fare-meter-tariff';
import type { JobConfig } from '../model/job-config';
import { JobDisplayHelpers } from '../model/job-display-helpers';
import type { JobDetails, SplitMovement } from '../model/job-record';

/** A whole job, or one movement of a shared one. */
export type OfferedJob = SplitMovement & Readonly<Pick<JobDetails, 'isSharedJob' | 'availableFMTariffs'>>;

/** Who finds the amount of a charge, and when. */
type ChargeSource = 'knownBefore' | 'meter' | 'driver';

/** A charge as the driver sees it before the answer to an offer. */
export interface OfferedCharge {
  readonly name: string | undefined;
  /** What the charge brings the driver; for one that is not known beforehand, what each unit of it does. */
  readonly amount: number;
  readonly source: ChargeSource;
}

/** The job's charges, and after them the fleet's own that the job lacks, as far as the fleet shows them. */
export function offeredCharges(
  job: OfferedJob,
  config: JobConfig,
  calculator: ChargeCalculator,
): readonly OfferedCharge[] {
  const own = job.charges;
  if (!config.showCharges || !own) {
    return [];
  }
  const standard = JobDisplayHelpers.standardChargesOf(job, config) ?? [];
  const missing = standard.filter(({ name }) => !own.some((charge) => isSameName(charge.name, name)));
  return [...own, ...missing].flatMap((charge) => {
    const source = sourceOf(charge, job);
    // The calculation notes its result on the charge, and showing an offer must not change the job.
    const amount = calculator.calculateCharge({ ...charge }, 1, ChargeParty.DRIVER);
    const isShown = source === 'knownBefore' ? config.showFlatCharges && amount > 0 : source !== null;
    return source && isShown ? [{ name: charge.name, amount, source }] : [];
  });
}

/** Null for what is neither. */
function sourceOf(charge: Charge, { availableFMTariffs = [] }: OfferedJob): ChargeSource | null {
  if (charge.chargeBasis === ChargeBasis.FLAT_RATE) {
    return 'knownBefore';
  }
  // Of several tariffs, the driver chooses one when the passenger is on board.
  const isTariff = availableFMTariffs.some(({ defaultTariff }) =>
    isSameName(splitTariff(defaultTariff)?.name, charge.name),
  );
  if (charge.isFareMeterCharge || isTariff) {
    return 'meter';
  }
  return charge.chargeBasis === ChargeBasis.ENTERED_BY_DRIVER ? 'driver' : null;
}
