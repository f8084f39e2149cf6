const page = 'ion-router-outlet > .ion-page:not(.ion-page-hidden)';
const dialog = 'ion-modal:not(.modal-sheet, .overlay-hidden) .ion-page';
/**
 * Those of the page on the screen, or of a dialog that fills it. The bands of what is wrong count, and on a job the fare
 * and the buttons over the map.
 */
const headers = `${page} :is(ion-header, app-error-band, .floating), ${page} > .fare, :is(${page}, ${dialog}) > header`;
/** A job's drawer has the address in it: a toast lies on it only where there is no room above. */
const drawer = 'bottom-drawer .drawer, bottom-drawer footer';
const footers = `${page} :is(ion-footer, action-button, ${drawer}), ${dialog} > footer`;
const sheets = 'ion-modal.modal-sheet > .ion-page, ion-action-sheet .action-sheet-wrapper';
const alerts = 'ion-alert .alert-wrapper';
/** What a toast keeps free below itself, in pixels. */
const margin = 10;
/** How far a toast may lie over the edge of a bar, in pixels, before it finds no place above it and lies on it. */
const overlap = 16;
/** Beside a bar that leaves less than this, in pixels, a toast finds no place: it lies on it. */
const leastWidth = 96;

/**
 * Keeps a toast off the title of the page, its back button, its bands and its main button, and off what the driver may be
 * answering, for as long as it is there: the band of a lost link, or a question, may come a moment after it.
 */
export function layBetweenBars(toast: HTMLElement, closed: Promise<unknown>): void {
  // In the next frame: what it has just begun to watch would else be news that the browser can't tell in this one.
  const sizes = new ResizeObserver(() => requestAnimationFrame(place));
  const barsOf = (selector: string): HTMLElement[] => {
    const bars = [...document.querySelectorAll<HTMLElement>(selector)];
    // Also those of a page that has come since; one that comes or goes tells so by its size.
    bars.forEach((bar) => sizes.observe(bar));
    return bars.filter(({ offsetHeight }) => offsetHeight > 0);
  };
  const box = toast.shadowRoot?.querySelector<HTMLElement>('.toast-wrapper');
  if (box) {
    sizes.observe(box);
  }
  const place = (): void => {
    // A band may lie under the header instead of in it.
    const top = Math.max(0, ...barsOf(headers).map(bottomOnPage));
    const room = innerHeight - top - (box?.offsetHeight ?? 0);
    const isLow = ({ offsetHeight }: HTMLElement) => offsetHeight < room + overlap;
    // Nobody can tap what lies below an alert, which stands in the middle, or below a sheet.
    const isAsking = barsOf(alerts).length > 0;
    const open = isAsking ? [] : barsOf(sheets);
    const bars = isAsking || open.length > 0 ? [] : barsOf(footers);
    // On a high sheet it lies at the top: the buttons are at the bottom.
    const heights = [...bars.filter(isLow), ...open].map(({ offsetHeight }) =>
      Math.min(offsetHeight, room - margin),
    );
    // On a phone that lies on its side, the main button stands beside the page.
    const widths = bars
      .filter((bar) => !isLow(bar) && bar.offsetLeft > leastWidth)
      .map(({ offsetWidth }) => offsetWidth);
    toast.style.top = `${top}px`;
    toast.style.bottom = `${Math.max(0, ...heights)}px`;
    toast.style.width = `calc(100% - ${Math.max(0, ...widths)}px)`;
  };
  place();
  const events = ['ionModalWillPresent', 'ionActionSheetWillPresent', 'ionAlertWillPresent'];
  events.forEach((event) => document.addEventListener(event, place));
  void closed.then(() => {
    sizes.disconnect();
    events.forEach((event) => document.removeEventListener(event, place));
  });
}

/** The page itself may still be on its way in. */
function bottomOnPage(bar: HTMLElement): number {
  const { top = 0 } = bar.closest('.ion-page')?.getBoundingClientRect() ?? {};
  return bar.getBoundingClientRect().bottom - top;
}
