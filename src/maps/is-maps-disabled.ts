import type { DevicePreferences } from '../app/state/device-preferences';

/** Whether the page of a job has no map: then its cards stay open, for there is nothing below them to see. */
export function isMapsDisabled(preferences: Partial<DevicePreferences> | null | undefined): boolean {
  const { isMapsEnabled, lockBottomDrawerInPlace, shouldStartBottomDrawerOpen } = preferences ?? {};
  return (
    lockBottomDrawerInPlace == null ||
    isMapsEnabled === false ||
    (lockBottomDrawerInPlace && !!shouldStartBottomDrawerOpen)
  );
}
