import { isCharged } from '../../cardterminal/model/card-attempt';
import type { DriverConfig } from '../../dispatch/model/driver-config';
import type { ActiveJob } from '../../jobs/model/active-job';
import { JobDisplayHelpers } from '../../jobs/model/job-display-helpers';
import { PaymentMethod } from '../../jobs/model/job-record';

/** Whether a cash job may be paid by card after all, on the phone's card terminal. */
export function isPayableByCard(job: ActiveJob, config: DriverConfig, isDevice: boolean): boolean {
  const { canConvertStreetCashJobToCard, canConvertRadioCashJobToCard } = config.jobConfig;
  return (
    isDevice &&
    !!config.chipPinDeviceType &&
    job.paymentMethod === PaymentMethod.CASH &&
    job.id != null &&
    (job.isFlagDownJob ? canConvertStreetCashJobToCard : canConvertRadioCashJobToCard)
  );
}

/** Whether the driver has to see the charges of the job, or the passenger has to sign, before it can end. */
export function needsPaymentPage(job: ActiveJob, config: DriverConfig, isDevice: boolean): boolean {
  const isByCard = isPayableByCard(job, config, isDevice);
  const hasCharges =
    jobCanHaveStandardCharges(job, config, isByCard) &&
    (!job.isFlagDownJob || config.jobConfig.mustEnterFareForCashJobs || isByCard);
  // The driver may have to decide what becomes of a card payment.
  return hasCharges || needsSignature(job) || isCharged(job);
}

function jobCanHaveStandardCharges(job: ActiveJob, { jobConfig }: DriverConfig, isByCard: boolean): boolean {
  const charges = JobDisplayHelpers.getStandardChargesForPaymentMethod(job.paymentMethod, jobConfig);
  return (
    job.shouldUseStandardCharges &&
    (!!charges?.length || (isByCard && !!jobConfig.standardCharges.chipAndPin?.length))
  );
}

/** Whether somebody has to sign before the job can end. */
export function needsSignature(job: ActiveJob): boolean {
  return (job.requiresSignature && isAnythingToSign(job)) || needsSignatureAtStop(job);
}

/** Whether somebody has to sign before the driver leaves the current stop. */
export function needsSignatureAtStop(job: ActiveJob): boolean {
  return !!job.currentStop?.requiresSignatureOnPOB && isAnythingToSign(job);
}

/** Nobody signs for parcels that were not handed over. */
function isAnythingToSign({ isCourier, currentStop }: ActiveJob): boolean {
  return !isCourier || !!currentStop?.countOut;
}
