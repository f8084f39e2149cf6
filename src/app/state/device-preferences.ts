import type { NavigationApp } from '../../jobcard/model/navigation-app';
import { QueueSortOrder } from '../../queues/model/queue-sort-order';
import { FontSize } from '../../settings/model/font-size';
import { NightModePreference } from '../../settings/model/night-mode-preference';
import { Environment } from './environment';

/** How long before the login expires the driver is asked to renew it, in seconds. */
export const DEFAULT_JWT_EXPIRY_PADDING = 300;

/** What the driver has set for this phone. */
export interface DevicePreferences {
  readonly theme: NightModePreference;
  readonly queueSortOrder: QueueSortOrder;
  readonly textToSpeechEnabled: boolean;
  readonly notesToSpeechEnabled: boolean;
  readonly shouldStartBottomDrawerOpen: boolean;
  readonly playAlertOnCurrentQueueChangeEnabled: boolean;
  /** After a message was spoken, start the dictation of a reply. */
  readonly autoDictationReply: boolean;
  readonly fontSize: FontSize;
  readonly playAlertOnNewBiddableJobAvailablityEnabled: boolean;
  readonly lockBottomDrawerInPlace: boolean;
  readonly navigationApp: NavigationApp | null;

  // Developer options: only test builds offer them, and release builds heed none but these three.
  readonly isMapsEnabled: boolean;
  readonly isMapRoutingEnabled: boolean;
  /** Seconds. */
  readonly jwtExpiryPadding: number;

  /** Seconds between the on-job position readings. */
  readonly foregroundGpsFreq: number;
  readonly useWatchForGpsApproach: boolean;
  readonly enableBackgroundLocationDebugging: boolean;
  /** Not read: the document list keeps its own switch. */
  readonly showExpiredDocuments: boolean;
  readonly isJobAcceptNavDisabled: boolean;
  readonly returnToJobDelaySecs: number;
  readonly isToDelaySetDriverStatus: boolean;
  /** Seconds. */
  readonly setDriverStatusDelayTimeout: number;
  readonly isToDelayMarkDriverStatusAsInit: boolean;
  /** Seconds. */
  readonly markDriverStatusAsInitDelayTimeout: number;
  readonly enableNpsSurveyFormPacing: boolean;
  /** The waits before the surveys are in minutes. */
  readonly minFirstNpsSurveyFormPacingTime: number;
  readonly maxFirstNpsSurveyFormPacingTime: number;
  readonly minNextNpsSurveyFormPacingTime: number;
  readonly maxNextNpsSurveyFormPacingTime: number;
}

export const defaultDevicePreferences: DevicePreferences = {
  theme: NightModePreference.AUTOMATIC,
  queueSortOrder: QueueSortOrder.DEFAULT,
  textToSpeechEnabled: false,
  notesToSpeechEnabled: false,
  shouldStartBottomDrawerOpen: true,
  playAlertOnCurrentQueueChangeEnabled: true,
  autoDictationReply: false,
  fontSize: FontSize.NORMAL,
  playAlertOnNewBiddableJobAvailablityEnabled: true,
  lockBottomDrawerInPlace: true,
  navigationApp: null,
  isMapsEnabled: true,
  isMapRoutingEnabled: true,
  jwtExpiryPadding: DEFAULT_JWT_EXPIRY_PADDING,
  foregroundGpsFreq: 1,
  useWatchForGpsApproach: false,
  enableBackgroundLocationDebugging: false,
  showExpiredDocuments: false,
  isJobAcceptNavDisabled: false,
  returnToJobDelaySecs: 0,
  isToDelaySetDriverStatus: false,
  setDriverStatusDelayTimeout: 0,
  isToDelayMarkDriverStatusAsInit: false,
  markDriverStatusAsInitDelayTimeout: 0,
  enableNpsSurveyFormPacing: true,
  minFirstNpsSurveyFormPacingTime: 7,
  maxFirstNpsSurveyFormPacingTime: 30,
  minNextNpsSurveyFormPacingTime: 14,
  maxNextNpsSurveyFormPacingTime: 42,
};

/** The preferences for whoever goes by a developer option: release builds heed none but the three named above. */
export function developerOptions(preferences: DevicePreferences | null): DevicePreferences {
  return (!Environment.production && preferences) || defaultDevicePreferences;
}
