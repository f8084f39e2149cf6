/*
 * Turns the `Config` message into a read-only object of booleans, so that its readers need not
 * know how the wire writes a yes or an on. The interface and the constant can share a name because
 * one is a type and the other a value.
 */
import { isOn, isYes } from '../messages/settings';
import { WsMessage } from '../messages/ws-msg';

/** The fleet's settings for the fare meter. */
export interface FareMeterConfig {
  readonly fareMeterEnabled: boolean;
  /** The running meter has a freeze button. */
  readonly fareMeterWillFreeze: boolean;
  readonly fareMeterQuickCompleteJobsEnabled: boolean;
  readonly fareMeterDisplayTariffLabelEnabled: boolean;
  readonly fareMeterSelectTariffEnabled: boolean;
  readonly fareMeterDisplayMeteredBreakdownEnabled: boolean;
  readonly fareMeterDisplayTotalDistance: boolean;
}

export const FareMeterConfig = {
  init(config: WsMessage<'Config'>): FareMeterConfig {
    // Only the freeze setting is read with `isYes`; the others go through `isOn`, so keep each
    // field with its own parser.
    return {
      fareMeterEnabled: isOn(config.fareMeterIsEnabled),
      fareMeterWillFreeze: isYes(config.fareMeterFreezeWhenStopped),
      fareMeterQuickCompleteJobsEnabled: isOn(config.fareMeterQuickCompleteCashJobs),
      fareMeterDisplayTariffLabelEnabled: isOn(config.fareMeterDisplayTariffLabel),
      fareMeterSelectTariffEnabled: isOn(config.fareMeterTariffSelect),
      fareMeterDisplayMeteredBreakdownEnabled: isOn(config.fareMeterDisplayMeteredBreakdown),
      fareMeterDisplayTotalDistance: isOn(config.fareMeterDisplayTotalDistance),
    };
  },
};
