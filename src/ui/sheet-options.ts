import type { ModalOptions } from '@ionic/angular';

/**
 * A dialog at the bottom of the screen that shows, or asks, one thing, and can be drawn down. What scrolls in it has the
 * class "ion-content-scroll-host", or it would draw the sheet down with it.
 */
export const sheetOptions = {
  breakpoints: [0, 1],
  initialBreakpoint: 1,
  // Or the handle takes the focus back from a dialog on top, for ever.
  handleBehavior: 'none',
} satisfies Partial<ModalOptions>;
