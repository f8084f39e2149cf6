import type { DevicePreferences } from '../app/state/device-preferences';
import { Daylight, isDay, lastDaylight } from './model/daylight';
import type { FontSize } from './model/font-size';
import { NightModePreference } from './model/night-mode-preference';

/** Until the phone was anywhere, from six to six. */
const usualDaylight: Daylight = [21_600_000, 43_200_000];

/** The first screen comes in the driver's look. The services that keep it so load after that, and know the sun. */
export function showStoredLook(preferences: DevicePreferences | null): void {
  const theme = preferences?.theme;
  const isDark =
    theme === NightModePreference.ALWAYS_ON ||
    (theme !== NightModePreference.ALWAYS_OFF && !isDay(lastDaylight() ?? usualDaylight));
  document.body.classList.toggle('dark', isDark);
  if (preferences) {
    setRootSize(preferences.fontSize);
  }
}

/** All sizes of text hang on the root element's. */
export function setRootSize(size: FontSize): void {
  document.documentElement.style.fontSize = `${[16, 18, 20, 22, 24][size] ?? 16}px`;
}
