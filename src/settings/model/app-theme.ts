/** What the app looks like now. */
export enum AppTheme {
  LIGHT = 0,
  DARK = 1,
}
