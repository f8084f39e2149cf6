import type { ActiveJob } from './active-job';
import { Charge } from './charge';
import { JobConfig } from './job-config';
import { JobStop, PaymentMethod, SplitMovement } from './job-record';

const paymentMethods = {
  [PaymentMethod.CASH]: { icon: 'cash', label: 'components.jobOffer.paymentMethod.cash', charges: 'cash' },
  [PaymentMethod.CARD]: { icon: 'card', label: 'components.jobOffer.paymentMethod.card', charges: 'card' },
  [PaymentMethod.ACCOUNT]: {
    icon: 'user-circle',
    label: 'components.jobOffer.paymentMethod.account',
    charges: 'account',
  },
} as const;

type PaidJob = Pick<SplitMovement, 'paymentMethod'> | null | undefined;

/** Whatever shows a job words it by these, so that it reads the same everywhere. */
export const JobDisplayHelpers = {
  paymentMethodIcon(job: PaidJob): string | undefined {
    return describe(job?.paymentMethod)?.icon;
  },

  /** The key of a text. */
  paymentMethodLabel(job: PaidJob): string | undefined {
    return describe(job?.paymentMethod)?.label;
  },

  getStandardChargesForPaymentMethod(
    method: PaymentMethod | null | undefined,
    config: JobConfig | null | undefined,
  ): readonly Charge[] | undefined {
    const name = describe(method)?.charges;
    return name && config?.standardCharges[name];
  },

  /** The fleet's own charges that come on top of the job's, if any do. */
  standardChargesOf(
    job: Pick<SplitMovement, 'paymentMethod' | 'shouldUseStandardCharges'>,
    config: JobConfig | null | undefined,
  ): readonly Charge[] | undefined {
    return job.shouldUseStandardCharges
      ? JobDisplayHelpers.getStandardChargesForPaymentMethod(job.paymentMethod, config)
      : undefined;
  },

  /** The charges that the passenger pays. */
  getJobChargesForDriverNotes(
    job: ActiveJob | null | undefined,
    config: JobConfig | null | undefined,
  ): Charge[] {
    const { charges } = job?.copyWithAddedCharges(JobDisplayHelpers.standardChargesOf(job, config)) ?? {};
    return (charges ?? []).filter((charge) => charge.passengerRate);
  },

  /**
   * Whether the passenger gives the destination on the way: there is no drop-off, or the last one has no
   * position or no postcode.
   */
  hasAnAsDirectedStop(dropOffs: readonly JobStop[]): boolean {
    const last = dropOffs.at(-1);
    return !last || (!last.latitude && !last.longitude) || !last.postcode;
  },
};

/** A payment method that the app does not know has no icon, label or charges. */
function describe(method: PaymentMethod | null | undefined) {
  return method ? (paymentMethods[method] as (typeof paymentMethods)[PaymentMethod] | undefined) : undefined;
}
