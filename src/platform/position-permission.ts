import { ExceptionCode } from '@capacitor/core';
import { Geolocation } from '@capacitor/geolocation';

/**
 * For a call to a plugin of a fleet's own phone build that has failed: where the build has no such plugin, the phone's
 * usual one tells whether the app may know the exact position, after asking the driver if it is to.
 */
export async function positionPermissionWithout(error: unknown, asks = false): Promise<boolean> {
  if ((error as { code?: unknown } | null)?.code !== ExceptionCode.Unimplemented) {
    return false;
  }
  try {
    const { location } = await (asks ? Geolocation.requestPermissions() : Geolocation.checkPermissions());
    return location === 'granted';
  } catch {
    // The phone's location is switched off.
    return false;
  }
}
