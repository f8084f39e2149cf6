/** The settings of one build. Times are in milliseconds. */
export interface EnvironmentSettings {
  /** False in test builds, which have the developer options. */
  readonly production: boolean;
  /** Driver management; each verb is appended, so it ends in "?". */
  readonly driverManagementApi: string;
  readonly chatMsgApi: string;
  readonly pollingInterval: number;
  readonly websocketPostfix: string;
  readonly drvPrtlPostfix: string;
  readonly eCommercePostfix: string;
  readonly addressSearchPostfix: string;
  readonly googleAddressSearchPostfix: string;
  readonly reportsWebPostfix: string;
  readonly hubTrackPostfix: string;
  readonly mockGPSServer: string;
  readonly maxCacheMessageCount: number;
  readonly messageCount: number;
  readonly nonWSMsgPollingInterval: number;
  readonly signedOnMsgPollingInterval: number;
  readonly signedOffMsgPollingInterval: number;
  readonly cardAuthorisationTimeout: number;
  readonly jobCompletionTimeout: number;
  readonly sumupTokenRequestTimeout: number;
  readonly driverPortalCapabiltiesRequestTimeOut: number;
  readonly useMapRouting: boolean;
  /** Remote logging; nothing is logged remotely while it is empty. */
  readonly loggingApi: string;
  /** Base64 of the text whose bytes sign each log post. */
  readonly loggingApiSecret: string;
  /** Accept positions that the phone reports as mocked. */
  readonly enableMockGPS: boolean;
  readonly backgroundStatusCheckInterval: number;
  readonly sessionReplayAppId: string;
  /** Name of the one fleet of a single-fleet build. */
  readonly fleetName: string;
  /** Site id of the one fleet of a single-fleet build; makes the app a white-label app. */
  readonly siteId: string;
  readonly organisation: string;
  readonly testUserFleetID: number;
  /** Phone number of the test login; there is none while it is empty. */
  readonly testUserPhoneNo: string;
  /**
   * The scheme of the fleet's tickets, as its issuer has it: when the count of hours begins, by the clock on the wall,
   * and the 20 weights of the check digits. A build without them takes no ticket for a valid one.
   */
  readonly ticketEpoch: string;
  readonly ticketWeights: readonly number[];
  /** Stands in for the card processor's script; empty for the real one. */
  readonly cardProcessorScript: string;
  /** The Android project has the file for pushes, without which asking for them ends the app. The build finds out. */
  readonly hasAndroidPushes: boolean;
}

export const environmentDefaults: EnvironmentSettings = {
  production: true,
  driverManagementApi: '',
  chatMsgApi: '',
  pollingInterval: 30_000,
  websocketPostfix: '/ws/vexo',
  drvPrtlPostfix: '/DriverDashboard/DrvPortISAPI.dll?',
  eCommercePostfix: '/Ecommerce?',
  addressSearchPostfix: '/AddressSearchWS?',
  googleAddressSearchPostfix: '/AddressSearchWS-google?',
  reportsWebPostfix: '/ReportsWS?',
  hubTrackPostfix: '/hubtrack?',
  mockGPSServer: '',
  maxCacheMessageCount: 50,
  messageCount: 20,
  nonWSMsgPollingInterval: 10_000,
  signedOnMsgPollingInterval: 60_000,
  signedOffMsgPollingInterval: 30_000,
  cardAuthorisationTimeout: 180_000,
  jobCompletionTimeout: 30_000,
  sumupTokenRequestTimeout: 60_000,
  driverPortalCapabiltiesRequestTimeOut: 60_000,
  useMapRouting: true,
  loggingApi: '',
  loggingApiSecret: '',
  enableMockGPS: false,
  backgroundStatusCheckInterval: 3_000,
  sessionReplayAppId: '',
  fleetName: '',
  siteId: '',
  organisation: '',
  testUserFleetID: 630,
  testUserPhoneNo: '',
  ticketEpoch: '',
  ticketWeights: [],
  cardProcessorScript: '',
  hasAndroidPushes: false,
};
