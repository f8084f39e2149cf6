import { Environment } from '../../app/state/environment';

/** Where the fleet's dispatch server expects this phone's link. */
export function linkAddress(fleetUrl: string, deviceId: string): string {
  const server = fleetUrl.replace(/\/$/, '').replace(/http(s?):\/\//, 'ws$1://');
  return `${server}${Environment.websocketPostfix}/${deviceId}`;
}
