/** When the app is dark; AUTOMATIC follows the sun. */
export enum NightModePreference {
  AUTOMATIC = 'AUTOMATIC',
  ALWAYS_ON = 'ALWAYS_ON',
  ALWAYS_OFF = 'ALWAYS_OFF',
}
