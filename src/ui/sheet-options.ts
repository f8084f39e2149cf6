import type { ModalOptions } from '@ionic/angular';

/** A dialog at the bottom of the screen that shows, or asks, one thing, and can be drawn down. */
export const sheetOptions = {
  breakpoints: [0, 1],
  initialBreakpoint: 1,
  // Or the handle takes the focus back from a dialog on top, for ever.
  handleBehavior: 'none',
} satisfies Partial<ModalOptions>;
