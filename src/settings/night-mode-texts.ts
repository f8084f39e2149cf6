/*
 * Gives each night mode preference its translation key; the Record type makes a missing one a
 * compile error.
 */
import { NightModePreference } from './model/night-mode-preference';

export const nightModeTexts: Readonly<Record<NightModePreference, string>> = {
  [NightModePreference.AUTOMATIC]: 'settings.nightMode.values.automatic',
  [NightModePreference.ALWAYS_ON]: 'settings.nightMode.values.alwaysOn',
  [NightModePreference.ALWAYS_OFF]: 'settings.nightMode.values.alwaysOff',
};
