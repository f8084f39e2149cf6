import { JobConfig } from '../../jobs/model/job-config';
import { QueueBase } from '../../queues/model/queue-base';
import { QueueConfig } from '../../queues/model/queue-config';
import { isNo, isOn, isYes, toFilledTexts, toNumber, toNumberOr0, toText } from '../messages/settings';
import { WsMessage } from '../messages/ws-msg';
import { FareMeterConfig } from './fare-meter-config';
import { SosButtonConfig } from './sos-button-config';

/**
 * The fleet's settings for the signed-on driver. Each configuration message makes a new record, and a change
 * publishes a copy: whoever holds a record goes on seeing what it held. It stays in memory, for it has
 * credentials in it.
 */
export interface DriverConfig {
  readonly bookOnAfterJob: boolean;
  readonly bookOffOutOfCradle: boolean;
  /** Off the charger, a driver who may flag down is asked for a status, and may be turned into a street hire. */
  readonly monitorChargingStatusForStreetHires: boolean;
  /** The kind of card terminal; without one no cash job can be paid by card. */
  readonly chipPinDeviceType: string | undefined;
  readonly jobConfig: JobConfig;
  /** Three letters; "GBR" has pounds and miles, any other country euros and kilometres. */
  readonly countryCode: string | undefined;
  readonly canFlagDown: boolean;
  readonly canSetGoingHomeTime: boolean;
  readonly queues: readonly QueueBase[];
  readonly queueConfig: QueueConfig;
  /** The sounds of broadcasts and chat messages repeat until they are stopped. */
  readonly playMailMessageChime: boolean;
  readonly shouldConvertStreetHireToJob: boolean;
  readonly showAttribChargesWithNotes: boolean;
  readonly showAccountNameForJob: boolean;
  readonly showAccountNumberForJob: boolean;
  readonly showAccountUserForJob: boolean;
  /** The vehicle has a meter box of its own, which keeps the app's fare meter off. */
  readonly hasSimpleTaximeter: boolean;
  readonly fareMeterConfig: FareMeterConfig;
  readonly shouldShowDestBeforePOB: boolean;
  readonly sosButtonConfig: SosButtonConfig;
  readonly showBookReturn: boolean;
  /** The driver's ready-made messages to the control centre; absent leaves those that the phone has stored. */
  readonly mailOptions: readonly string[] | undefined;
  readonly cannotBookOff: boolean;
  readonly canSetSpeechSettings: boolean;
  /** Passenger on board is taken back when the server could not be told. */
  readonly preventPOBWithoutComms: boolean;
  readonly supportsWaitAndReturnConversion: boolean;
  readonly bingMapsKey: string | undefined;
  readonly shortBreakEnable: boolean;
  /** In minutes; NaN when the fleet sets none. */
  readonly shortBreakDuration: number;
  /** Minutes from the end of a short break until the next may begin; NaN when the fleet sets none. */
  readonly shortBreakInterval: number;
  /** The fleet's id at its tracking server, which expects it back as it was sent. */
  readonly remoteSiteID: string | number | undefined;
  /** The host alone, without a scheme. */
  readonly trackingServerUrl: string | undefined;
  readonly showCustomerStars: boolean;
  /** Limits of the position filter, in km/h, metres, metres and fixes; 0 leaves the filter's own. */
  readonly gpsFilterMaxSpeed: number;
  readonly gpsFilterMaxAltitude: number;
  readonly gpsFilterMaxAcc: number;
  readonly gpsDistCheckRecovery: number;
  /** The server announces new chat messages, so that the app need not ask for them as often. */
  readonly chatmailNotificationEnabled: boolean;
  readonly enterFGMsgDisabled: boolean;
  readonly enterFGJobCheckDisabled: boolean;
  readonly googleMapsKey: string | undefined;
  readonly googleMapsWebUrl: string | undefined;
}

export const DriverConfig = {
  init(config: WsMessage<'Config'>): DriverConfig {
    return {
      bookOnAfterJob: isYes(config.bookOnAfterPd),
      bookOffOutOfCradle: isYes(config.pdaMustBeInCradle),
      monitorChargingStatusForStreetHires: isYes(config.pdaMonitorPowerForStreethires),
      chipPinDeviceType: toText(config.cpDeviceType) || undefined,
      jobConfig: JobConfig.init(config),
      countryCode: toText(config.countryCode),
      canFlagDown: isYes(config.showFlagDownBtn),
      canSetGoingHomeTime: isYes(config.goingHomeEnabled),
      queues: QueueBase.init(config),
      queueConfig: QueueConfig.init(config),
      playMailMessageChime: isYes(config.mailContinuousChime),
      shouldConvertStreetHireToJob: isYes(config.convStToRadio),
      showAttribChargesWithNotes: isYes(config.addAttribChargesToNotes),
      showAccountNameForJob: isYes(config.showJobAccountName),
      showAccountNumberForJob: isYes(config.showJobAccountNumber),
      showAccountUserForJob: isYes(config.showJobAccountUser),
      hasSimpleTaximeter: isYes(config.hasSimpleTaximeter),
      fareMeterConfig: FareMeterConfig.init(config),
      shouldShowDestBeforePOB: isYes(config.b4PobShowDest),
      sosButtonConfig: SosButtonConfig.init(config),
      showBookReturn: isYes(config.showBookReturn),
      mailOptions: isOn(config.mailOption) ? toFilledTexts(config.mailOption) : undefined,
      cannotBookOff: isYes(config.cannotBookOff),
      canSetSpeechSettings: isOn(config.showSpeakTextDetails),
      preventPOBWithoutComms: isNo(config.allowProgressToPob),
      supportsWaitAndReturnConversion: isOn(config.autoWaitAndReturnJob),
      bingMapsKey: toText(config.bingMapsKey),
      shortBreakEnable: isOn(config.shortBreakEnable),
      shortBreakDuration: toNumber(config.shortBreakDurationMins),
      shortBreakInterval: toNumber(config.shortBreakInterval),
      remoteSiteID: typeof config.zorvSite === 'number' ? config.zorvSite : toText(config.zorvSite),
      trackingServerUrl: toText(config.zorvTrackServerAddr),
      showCustomerStars: isYes(config.showJoCustomerStars),
      gpsFilterMaxSpeed: toNumberOr0(config.gpsFilterMaxSpeed),
      gpsFilterMaxAltitude: toNumberOr0(config.gpsFilterMaxAlt),
      gpsFilterMaxAcc: toNumberOr0(config.gpsFilterMaxAcc),
      gpsDistCheckRecovery: toNumberOr0(config.gpsDistCheckRecovery),
      chatmailNotificationEnabled: isOn(config.chatmailNotificationEnabled),
      enterFGMsgDisabled: isOn(config.dAppEnterFgMsgDisabled),
      enterFGJobCheckDisabled: isOn(config.enterFgJobCheckDisabled),
      googleMapsKey: toText(config.googleMapsKey),
      googleMapsWebUrl: toText(config.googleMapsWebUrl),
    };
  },
};
