const page = 'ion-router-outlet > .ion-page:not(.ion-page-hidden)';
const dialog = 'ion-modal:not(.modal-sheet, .overlay-hidden) .ion-page';
/** Those of the page on the screen, the bands of what is wrong included, or of a dialog that fills the screen. */
const headers = `${page} ion-header, ${dialog} > header`;
const footers = `${page} ion-footer, ${dialog} > footer`;

/**
 * Keeps a toast off the title of the page, its back button, its bands and its main button for as long as it is there:
 * the band of a lost link may come a moment after the toast that tells what came of it.
 */
export function layBetweenBars(toast: HTMLElement, closed: Promise<unknown>): void {
  const sizes = new ResizeObserver(() => place());
  const heightOf = (selector: string): number => {
    const bars = [...document.querySelectorAll<HTMLElement>(selector)];
    // Also those of a page that has come since; one that has gone tells so by its size.
    bars.forEach((bar) => sizes.observe(bar));
    // On a phone that lies on its side, a footer may stand beside the page.
    const across = bars.filter(({ offsetWidth }) => offsetWidth > innerWidth / 2);
    return Math.max(0, ...across.map(({ offsetHeight }) => offsetHeight));
  };
  const place = (): void => {
    toast.style.top = `${heightOf(headers)}px`;
    toast.style.bottom = `${heightOf(footers)}px`;
  };
  place();
  void closed.then(() => sizes.disconnect());
}
