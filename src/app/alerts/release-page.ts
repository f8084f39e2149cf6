const overlays = ['Alert', 'ActionSheet', 'Loading', 'Modal', 'Popover'];
/** What lies over the page now; the last one is on top. */
export const presented = ['ion-alert', 'ion-action-sheet', 'ion-loading', 'ion-modal', 'ion-popover']
  .map((name) => `${name}:not(.overlay-hidden)`)
  .join();

/**
 * While something lies over the page, Ionic keeps the page from scrolling and hides it from screen readers. Of two
 * overlays that close at the same time, each takes the other for one that stays, and the page would remain so.
 */
export function releasePageAfterOverlays(): void {
  for (const overlay of overlays) {
    document.addEventListener(`ion${overlay}DidDismiss`, () =>
      // The event comes while the overlay is still there.
      setTimeout(() => {
        if (!document.querySelector(presented)) {
          document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
          document.body.classList.remove('backdrop-no-scroll');
        }
      }),
    );
  }
}
