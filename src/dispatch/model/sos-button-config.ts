import { isYes, toSeconds, toText } from '../messages/settings';
import { WsMessage } from '../messages/ws-msg';

/** The fleet's settings for the emergency button. */
export interface SosButtonConfig {
  readonly askToConfirmEmergency: boolean;
  /** Without it the same place offers a request to talk. */
  readonly showEmergencyButton: boolean;
  /** Above 0, the emergency is sent when the question was not answered for this many seconds. */
  readonly emergencyBtnQuestionTimeoutSec: number;
  readonly emergencyBtnQuestion: string | undefined;
}

export const SosButtonConfig = {
  init(config: WsMessage<'Config'>): SosButtonConfig {
    return {
      askToConfirmEmergency: isYes(config.askToConfirmSos),
      showEmergencyButton: isYes(config.showSosButton),
      emergencyBtnQuestionTimeoutSec: toSeconds(config.emyBtnQuestionTimeout) || 0,
      emergencyBtnQuestion: toText(config.emyBtnQuestion),
    };
  },
};
