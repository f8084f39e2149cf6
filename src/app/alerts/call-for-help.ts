/** What keeps the driver from the page with a backdrop. A sheet or an offer is closed or answered first. */
const overlays = 'app-top-dialog, ion-alert, ion-loading';

/** Whoever taps beside these on a call for help need not tap again, nor answer anything first. */
export function callForHelpBesideOverlays(): void {
  // The window hears of it before the document, where `SecondTapFilter` may take the tap for another one's.
  window.addEventListener('click', passOn, true);
}

function passOn({ target, clientX, clientY }: MouseEvent): void {
  if (target instanceof Element && target.matches('ion-backdrop') && target.closest(overlays)) {
    document
      .elementsFromPoint(clientX, clientY)
      .find((element) => !element.closest(overlays))
      ?.closest<HTMLElement>('[data-call-for-help]')
      ?.click();
  }
}
