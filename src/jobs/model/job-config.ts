import { WireValue } from '../../dispatch/messages/msg';
import {
  isNo,
  isOn,
  isYes,
  toFilledTexts,
  toNumber,
  toSeconds,
  toText,
} from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';
import { Charge, ChargeParser } from './charge';
import { SetDestinationFlags } from './set-destination';

/** When a passenger counts as not having shown up. A distance of 0 or none turns the automatic no-show off. */
export interface NoShowOptions {
  /** Metres between the driver and the pickup. */
  readonly minDistanceFromPickUp: number;
  /** Seconds, as the following. */
  readonly minTimeSinceAccept: number;
  readonly minTimeSinceArrive: number;
  /** Since the booked pickup time. */
  readonly minTimeSincePickUp: number;
}

/**
 * The fleet's settings for offers and jobs. A number that the fleet has not set is NaN, so that no comparison
 * with it holds and the rule that it feeds stays off.
 */
export interface JobConfig {
  readonly countryCode: string | undefined;

  // What an offer shows
  readonly showDest: boolean;
  readonly showPickup: boolean;
  readonly showPaymentMethod: boolean;
  readonly showPickupTime: boolean;
  readonly showPassengerName: boolean;
  readonly showNotes: boolean;
  readonly showCharges: boolean;
  /** Flat charges that are worth something to the driver. */
  readonly showFlatCharges: boolean;
  readonly showVoucherCharges: boolean;
  readonly showAttributes: boolean;

  // How an offer is answered
  readonly allowReject: boolean;
  readonly confirmReject: boolean;
  /** Seconds. */
  readonly offerTimeout: number;
  /** Seconds, for follow-on jobs. */
  readonly fojOfferTimeout: number;
  /** Seconds more for a phone that has yet to be put into its cradle. */
  readonly offerAllowance: number;
  /** The phone has to be charging, that is in its cradle. */
  readonly mustBeInCradleToAccept: boolean;
  /** The sound repeats while the offer is open. */
  readonly playJobOfferChime: boolean;
  /** The number of rejects from which the next one has consequences. */
  readonly maxRejects: number;
  /** Minutes in the sin bin after too many rejects; without any, the driver is booked off. */
  readonly sinBinDuration: number;

  // Stops and passengers
  /** Pickups are shown by their area alone. */
  readonly showShortPickup: boolean;
  /** Drop-offs are shown by their area alone. */
  readonly showShortDest: boolean;
  readonly showQueueNameForStop: boolean;
  readonly showPassengerTel: boolean;
  readonly cannotUsePhone: boolean;
  readonly editDriverAppViasEnable: boolean;
  /** A set of `SetDestinationFlags`. */
  readonly setDestinationMode: number;

  // Working a job
  /** Metres within which each step is allowed. Where one is absent the step has its own. */
  readonly minimumRadii: {
    readonly arrive: number | undefined;
    readonly pob: number | undefined;
    readonly complete: number | undefined;
    readonly completeByQueue: number | undefined;
  };
  readonly noShowOptions: { readonly account: NoShowOptions; readonly cash: NoShowOptions };
  /** The problems that can be reported before the passenger is on board, and after. */
  readonly prePobProblem: readonly string[];
  readonly postPobProblem: readonly string[];
  /** Why a passenger of the register may be absent. */
  readonly paxRegNoShowOptions: readonly string[];
  /** The notes open by themselves after acceptance. */
  readonly showDriverNotesAfterJobAccept: boolean;
  /** The driver isn't told that the customer will be rung or texted on arrival. */
  readonly showMinimalRingbackInfo: boolean;
  readonly followOnJobIsDefault: boolean;
  readonly isFollowOnJobDisabled: boolean;
  readonly isRequestBreakDisabled: boolean;

  // Payment and completion
  readonly standardCharges: {
    readonly cash: readonly Charge[] | undefined;
    readonly card: readonly Charge[] | undefined;
    readonly account: readonly Charge[] | undefined;
    readonly chipAndPin: readonly Charge[] | undefined;
  };
  readonly hideCreditCardAccountCharges: boolean;
  readonly mustEnterFareForCashJobs: boolean;
  readonly canConvertRadioCashJobToCard: boolean;
  readonly canConvertStreetCashJobToCard: boolean;
  readonly chipAndPinRequiresSignature: boolean;
  /** Credentials of the card terminal: they stay in memory and out of every log. */
  readonly sumupReaderDetails: {
    readonly clientId: string | undefined;
    readonly clientSecret: string | undefined;
    readonly affiliateKey: string | undefined;
    readonly refreshToken: string | undefined;
  };
  /** Seconds between accepting and completing. */
  readonly enforceMinJobDuration: number;
  readonly completeRequiresAck: boolean;
  /** The earnings are shown after the job. */
  readonly showDriverSummary: boolean;
  readonly reqCustomerRating: boolean;
}

export const JobConfig = {
  init(config: WsMessage<'Config'>): JobConfig {
    return {
      countryCode: toText(config.countryCode),

      showDest: isYes(config.joShowDest),
      showPickup: isYes(config.joShowPickup),
      showPaymentMethod: isYes(config.joShowType),
      showPickupTime: isYes(config.joShowPickupTime),
      showPassengerName: isYes(config.joShowPassengerName),
      showNotes: isYes(config.joShowDriverNotes),
      showCharges: isYes(config.joShowCharges),
      showFlatCharges: isYes(config.joShowFlatCharges),
      showVoucherCharges: isYes(config.joShowVoucherCharge),
      showAttributes: isYes(config.joShowJobAttribs),

      allowReject: isYes(config.joShowRejectBtn),
      confirmReject: isYes(config.joAskToConfirmReject),
      offerTimeout: toSeconds(config.offerTimeout),
      fojOfferTimeout: toSeconds(config.fojOfferTimeout),
      offerAllowance: toSeconds(config.offerAllowance),
      mustBeInCradleToAccept: isYes(config.pdaMustBeInCradle),
      playJobOfferChime: isYes(config.joContinuousChime),
      maxRejects: above0(config.maxReject) ?? 0,
      sinBinDuration: toNumber(config.sinBinMins),

      showShortPickup: isYes(config.joShowShortPickup),
      showShortDest: isYes(config.joShowShortDest),
      showQueueNameForStop: isOn(config.showQNameWithAddress),
      showPassengerTel: isYes(config.showPassengerTel),
      cannotUsePhone: isYes(config.cannotUsePhone),
      editDriverAppViasEnable: isOn(config.editDriverAppViasEnable),
      setDestinationMode: JobConfig.setDestinationMode(config),

      minimumRadii: {
        arrive: above0(config.arriveRadius),
        pob: above0(config.pobRadius),
        complete: above0(config.pdRadius),
        completeByQueue: above0(config.pdQueueRadius) ?? above0(config.pdRadius),
      },
      noShowOptions: {
        account: {
          minDistanceFromPickUp: toNumber(config.autoNsAccMinDistFromPu),
          minTimeSinceAccept: toNumber(config.autoNsAccMinTimeSinceAcc),
          minTimeSinceArrive: toNumber(config.autoNsAccMinTimeSinceArr),
          minTimeSincePickUp: toNumber(config.autoNsAccMinTimeSincePu),
        },
        cash: {
          minDistanceFromPickUp: toNumber(config.autoNsCashMinDistFromPu),
          minTimeSinceAccept: toNumber(config.autoNsCashMinTimeSinceAcc),
          minTimeSinceArrive: toNumber(config.autoNsCashMinTimeSinceArr),
          minTimeSincePickUp: toNumber(config.autoNsCashMinTimeSincePu),
        },
      },
      prePobProblem: toFilledTexts(config.prePobProb),
      postPobProblem: toFilledTexts(config.postPobProb),
      paxRegNoShowOptions: toFilledTexts(config.paxRegNoshow),
      showDriverNotesAfterJobAccept: isOn(config.acceptJoShowDriverNotes),
      showMinimalRingbackInfo: isYes(config.minimalRingbackInfo),
      followOnJobIsDefault: isYes(config.fojIsDefault),
      isFollowOnJobDisabled: isYes(config.cannotFoj),
      isRequestBreakDisabled: isOn(config.driverBreakDisable),

      standardCharges: {
        cash: standardCharges(config.stdChargeCash),
        card: standardCharges(config.stdChargeCc),
        account: standardCharges(config.stdChargeAccount),
        chipAndPin: standardCharges(config.stdChargeCp),
      },
      hideCreditCardAccountCharges: isYes(config.hideCcardCharges),
      mustEnterFareForCashJobs: isYes(config.mustEnterCashFare),
      canConvertRadioCashJobToCard: !isYes(config.cannotCcConvRadio),
      canConvertStreetCashJobToCard: !isYes(config.cannotCcConvStreet),
      chipAndPinRequiresSignature: isYes(config.ccConvertNeedsSig),
      sumupReaderDetails: {
        clientId: toText(config.sumupClient),
        clientSecret: toText(config.sumupClientSecret),
        affiliateKey: toText(config.sumupAffiliateKey),
        refreshToken: toText(config.sumupRefreshToken),
      },
      enforceMinJobDuration: toNumber(config.enforceMinJobDuration),
      completeRequiresAck: isNo(config.allowProgressToComplete),
      showDriverSummary: isYes(config.showDriverSummary),
      reqCustomerRating: isYes(config.reqJoCustomerRating),
    };
  },

  /** A queue can always be the destination. */
  setDestinationMode(config: WsMessage<'Config'>): number {
    return (
      SetDestinationFlags.queues |
      (isOn(config.addrsShAll) ? SetDestinationFlags.allShortCuts : 0) |
      (isOn(config.addrsShUser) ? SetDestinationFlags.endUserShortCuts : 0) |
      (isOn(config.addrsShMob) ? SetDestinationFlags.mobileShortCuts : 0) |
      (isYes(config.setDestByAddrSearch) ? SetDestinationFlags.addressWSSearch : 0)
    );
  },
};

function above0(value: WireValue): number | undefined {
  const number = toNumber(value);
  return number > 0 ? number : undefined;
}

function standardCharges(texts: WireValue): Charge[] | undefined {
  return isOn(texts) ? ChargeParser.init(texts, true) : undefined;
}
