import { environmentDefaults, EnvironmentSettings } from './environment-settings';

/** The demo build finds every service on the address that served it. */
export const Environment: EnvironmentSettings = {
  ...environmentDefaults,
  production: false,
  driverManagementApi: `${location.origin}/DrvManWS?`,
  chatMsgApi: `${location.origin}/chatmail?`,
  loggingApi: `${location.origin}/logging/api`,
  loggingApiSecret: 'ZGVtby1sb2dnaW5nLXNlY3JldC1mb3ItbG9jYWwtdXNlLW9ubHktMDAwMQ==',
  enableMockGPS: true,
  // The demo fleet issues its tickets by the same scheme.
  ticketEpoch: '2000-01-01T00:00',
  ticketWeights: [7, 3, 1, 9, 5, 8, 2, 6, 4, 7, 9, 1, 3, 8, 5, 2, 7, 4, 6, 9],
};
