const page = 'ion-router-outlet > .ion-page:not(.ion-page-hidden)';
const dialog = 'ion-modal:not(.modal-sheet, .overlay-hidden) .ion-page';
/** Those of the page on the screen, the bands of what is wrong included, or of a dialog that fills the screen. */
const headers = `${page} :is(ion-header, app-error-band), ${dialog} > header`;
const footers = `${page} :is(ion-footer, bottom-drawer footer), ${dialog} > footer`;

/**
 * Keeps a toast off the title of the page, its back button, its bands and its main button for as long as it is there:
 * the band of a lost link may come a moment after the toast that tells what came of it.
 */
export function layBetweenBars(toast: HTMLElement, closed: Promise<unknown>): void {
  const sizes = new ResizeObserver(() => place());
  const barsOf = (selector: string): HTMLElement[] => {
    const bars = [...document.querySelectorAll<HTMLElement>(selector)];
    // Also those of a page that has come since; one that has gone tells so by its size.
    bars.forEach((bar) => sizes.observe(bar));
    // On a phone that lies on its side, a bar may stand beside the page.
    return bars.filter(({ offsetWidth }) => offsetWidth > innerWidth / 2);
  };
  const place = (): void => {
    // A band may lie under the header instead of in it.
    const ends = barsOf(headers).map(({ offsetTop, offsetHeight }) => offsetTop + offsetHeight);
    const heights = barsOf(footers).map(({ offsetHeight }) => offsetHeight);
    toast.style.top = `${Math.max(0, ...ends)}px`;
    toast.style.bottom = `${Math.max(0, ...heights)}px`;
  };
  place();
  void closed.then(() => sizes.disconnect());
}
