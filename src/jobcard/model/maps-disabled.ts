import type { DevicePreferences } from '../../app/state/device-preferences';

/** Whether the driver does without the map on the job, and has the details of the job in its place. */
export function isMapsDisabled(preferences: DevicePreferences | null): boolean {
  return (
    !preferences?.isMapsEnabled ||
    (preferences.shouldStartBottomDrawerOpen && preferences.lockBottomDrawerInPlace)
  );
}
