/*
 * Turns the settings of the server's Config message into numbers and flags. The reading is pure
 * and keeps no state, so a changed message takes effect only through another call of init.
 */
import { isYes, toSeconds } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';

/** The fleet's settings for the queue list. */
export interface QueueConfig {
  /** Seconds between requests for the counts; 0 for none. */
  readonly queueListPollingInterval: number;
  readonly canShowVehicleCount: boolean;
  readonly canShowAvailableJobs: boolean;
  readonly canViewVehicles: boolean;
  readonly canViewAvailableJobs: boolean;
  /**
   * The reverse of useNewBidJobSort: whatever isYes does not accept there makes this true.
   */
  readonly useLegacyBidSort: boolean;
  readonly hideQueuePosition: boolean;
  readonly showDemotion: boolean;
  readonly useOverallClearTime: boolean;
  readonly manualBiddingAllowed: boolean;
  /**
   * Chooses between the two ways to bid in biddingType, and changes nothing there while
   * manualBiddingAllowed is false.
   */
  readonly manualBidListRequestAllowed: boolean;
  readonly mustBeBookedOnToBid: boolean;
}

export const QueueConfig = {
  // The rate counts only while autoRefreshQ is a yes: 'Y' with '15' gives 15, 'N' with 15 gives 0.
  // The fallback keeps NaN out of the interval.
  init(config: WsMessage<'Config'>): QueueConfig {
    return {
      queueListPollingInterval: isYes(config.autoRefreshQ) ? toSeconds(config.maxQueueUpdateRate) || 0 : 0,
      canShowVehicleCount: isYes(config.showQTaxis),
      canShowAvailableJobs: isYes(config.showQAjobs),
      canViewVehicles: isYes(config.showQBookdrvs),
      canViewAvailableJobs: isYes(config.showQUpjobs),
      useLegacyBidSort: !isYes(config.useNewBidJobSort),
      hideQueuePosition: isYes(config.hideQPos),
      showDemotion: isYes(config.showQPosDemotion),
      useOverallClearTime: isYes(config.useOverallClearTime),
      manualBiddingAllowed: isYes(config.allowBidding),
      manualBidListRequestAllowed: isYes(config.allowManBidListReq),
      mustBeBookedOnToBid: isYes(config.mustBeBookedOnToBid),
    };
  },
};
