/** The driver's text size. */
export enum FontSize {
  NORMAL = 0,
  LARGE = 1,
  X_LARGE = 2,
  XX_LARGE = 3,
  XXX_LARGE = 4,
}
