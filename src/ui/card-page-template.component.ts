import { Component, input } from '@angular/core';

/**
 * The layout of the login, registration and onboarding pages: what is marked `pageHeader` stands on a band in
 * the app's colour, and over it lies a card with what is marked `pagebody`, down to the foot of the screen.
 */
@Component({
  selector: 'app-card-page-template',
  template: `
    <div class="band"><ng-content select="[pageHeader]" /></div>
    <div class="card"><ng-content select="[pagebody]" /></div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 100%;
      background: var(--app-band);
    }

    .band {
      flex: none;
      padding: calc(var(--ion-safe-area-top, 0px) + var(--app-space-5)) var(--app-space-5) var(--app-space-5);
      color: var(--app-on-band);
    }

    .card {
      display: flex;
      flex: 1;
      flex-direction: column;
      padding: var(--app-space-5) var(--app-space-4) 0;
      border-radius: var(--app-radius-l) var(--app-radius-l) 0 0;
      background: var(--app-surface);
    }

    /* With the keyboard open, the card gets the room. */
    @media (max-height: 480px) {
      .band {
        padding-block: calc(var(--ion-safe-area-top, 0px) + var(--app-space-2)) var(--app-space-2);
      }

      .card {
        padding-block-start: var(--app-space-3);
      }
    }

    :host(.static) {
      height: 100%;
    }

    :host(.static) .card {
      min-height: 0;
      overflow-y: auto;
    }
  `,
  host: { '[class.static]': 'staticCard()' },
})
export class CardPageTemplateComponent {
  /** The card scrolls inside itself, under a header that stays. */
  readonly staticCard = input(false);
}
