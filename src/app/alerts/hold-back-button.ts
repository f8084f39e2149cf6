import { presented } from './release-page';

/** Ionic's own event: whoever registers with the highest priority has the press. */
type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/** That of Ionic for whatever lies over the page. */
const overlayPriority = 100;

/**
 * The phone's back button closes what lies over the page, if the driver may close that. If not, Ionic has it leave the
 * page underneath: a payment that is still waiting for the card.
 */
export function holdBackButton(): void {
  document.addEventListener('ionBackButton', (event) => {
    const top = [...document.querySelectorAll<HTMLIonModalElement>(presented)].at(-1);
    if (top?.backdropDismiss === false) {
      (event as BackButtonEvent).detail.register(overlayPriority, () => undefined);
    }
  });
}
