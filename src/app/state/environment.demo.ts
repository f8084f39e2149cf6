import { environmentDefaults, EnvironmentSettings } from './environment-settings';

/** The demo build is the app for all fleets, and under this name of the machine the one that City Cars has of its own. */
const isForOneFleet = location.hostname === 'citycars.localhost';

/** The demo build finds every service on the address that served it. */
export const Environment: EnvironmentSettings = {
  ...environmentDefaults,
  production: false,
  driverManagementApi: `${location.origin}/DrvManWS?`,
  chatMsgApi: `${location.origin}/chatmail?`,
  loggingApi: `${location.origin}/logging/api`,
  loggingApiSecret: 'ZGVtby1sb2dnaW5nLXNlY3JldC1mb3ItbG9jYWwtdXNlLW9ubHktMDAwMQ==',
  enableMockGPS: true,
  cardProcessorScript: `${location.origin}/bank/card-fields.js`,
  ...(isForOneFleet ? { fleetName: 'City Cars', siteId: 'CITY' } : {}),
  // The demo fleet issues its tickets by the same scheme.
  ticketEpoch: '2000-01-01T00:00',
  ticketWeights: [7, 3, 1, 9, 5, 8, 2, 6, 4, 7, 9, 1, 3, 8, 5, 2, 7, 4, 6, 9],
};
