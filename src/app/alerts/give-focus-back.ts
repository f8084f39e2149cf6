interface Overlay extends HTMLElement {
  onDidDismiss(): Promise<unknown>;
}

/**
 * An overlay of Ionic takes the focus from any field that asks for it. A page that opens beneath puts it into its first
 * one: once the overlay is gone, the driver can type there.
 */
export function giveFocusBack(overlay: Overlay): void {
  let wanted: HTMLElement | undefined;
  // The window hears of it before the document, where Ionic takes the focus away.
  const remember = ({ target }: FocusEvent) => {
    if (target instanceof HTMLElement && !overlay.contains(target)) {
      wanted = target;
    }
  };
  /** The overlay takes the focus to itself; nobody else does when a field is left. */
  const forget = ({ target, relatedTarget }: FocusEvent) => {
    if (target === wanted && !relatedTarget) {
      wanted = undefined;
    }
  };
  window.addEventListener('focus', remember, true);
  window.addEventListener('blur', forget, true);
  void overlay.onDidDismiss().then(() => {
    window.removeEventListener('focus', remember, true);
    window.removeEventListener('blur', forget, true);
    if (document.activeElement === document.body) {
      wanted?.focus();
    }
  });
}
