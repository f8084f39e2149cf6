/** The driver's choice of navigation app. The apps' values are also the launcher's names for them. */
export enum NavigationApp {
  ALWAYS_ASK = 'always_ask',
  APPLE_MAPS = 'apple_maps',
  GOOGLE_MAPS = 'google_maps',
  WAZE = 'waze',
}
