import { WsMessage, WsMsg } from '../../dispatch/messages/ws-msg';
import { ActiveJob } from '../model/active-job';
import { Charge } from '../model/charge';
import { PaymentMethod } from '../model/job-record';

/** A charge that the driver or the phone has put a quantity to. */
export type ReportedCharge = Pick<Charge, 'name' | 'quantity'>;

/** Whether the card was given at the booking. The server charges it then, once the job is complete. */
export function isPaidByBookedCard(job: ActiveJob): boolean {
  return job.paymentMethod === PaymentMethod.CARD && !!job.cardDetails && !job.usingChipAndPinAuth;
}

/** Without quantities the job was completed without the payment page, and there is nothing to say about payment. */
export function createJobCompleteMessage(
  job: ActiveJob,
  quantities?: readonly ReportedCharge[],
  signData?: string,
  name?: string,
): WsMessage<'JobComp'> {
  return Object.assign(
    new WsMsg.JobComp(),
    {
      tripDeadDist: job.deadDistance,
      tripDist: job.distance,
      jobNo: job.id,
      movementJob: job.movementJobId,
      countIn: job.currentStop?.countIn,
      countOut: job.currentStop?.countOut,
    },
    quantities && {
      quantity: quantities.map(({ quantity }) => quantity ?? 0),
      chargeName: quantities.map((charge) => charge.name),
      payM: job.paymentMethod,
      signData,
      name,
      ...cardTerminalFields(job),
    },
  );
}

function cardTerminalFields({ chipAndPinDetails: details, cardDetails }: ActiveJob) {
  return (
    details && {
      cpAuthOk: details.cardAuthState === 'SUCCESSFUL',
      cpAuthText: details.chipPinAuthText,
      cpAuthAmount: details.chipPinAuthAmount,
      cpDeviceSn: details.chipPinAuthDevice,
      ...(details.chipPinAuthAttempts > 0 && {
        cpAuthAttempts: details.chipPinAuthAttempts,
        cpAuthSuccesses: details.chipPinAuthSuccesses,
        cpAuthMiscFailures: details.chipPinAuthMiscFailures,
        cpAuthNetworkFailures: details.chipPinAuthNetworkFailures,
      }),
      ccNo: details.cardDetails?.cardNumber ?? cardDetails?.cardNumber,
      ccExp: details.cardDetails?.expiryDate ?? cardDetails?.expiryDate,
    }
  );
}
