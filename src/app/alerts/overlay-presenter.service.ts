import { inject, Injectable } from '@angular/core';
import { filter, map, merge, NEVER, Observable, take, takeUntil } from 'rxjs';

import { firstValue } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';

export interface OverlayOptions {
  /**
   * Nobody wants it any more once a job was offered, or has begun without that. So it is with what the driver confirms or
   * chooses, and with what matters only on the page. Whatever else is on the screen by then stays, under the offer.
   */
  readonly closesOnJobOffer?: boolean;
  /** The id of the offer that it is about: it lies over that, and closes when another one takes its place. */
  readonly aboutOffer?: number;
  /** Lies over messages and offers, too. */
  readonly isUrgent?: boolean;
  /** Closes it with its first value: what it says, or asks, is out of date then. */
  readonly until?: Observable<unknown>;
}

/** What Ionic makes. */
export interface Overlay {
  readonly style: CSSStyleDeclaration;
  remove(): void;
  present(): Promise<void>;
  dismiss(data?: unknown, role?: string): Promise<boolean>;
  onDidDismiss(): Promise<unknown>;
}

/** The top layer, where messages are, starts at 100000. */
const aboveMessages = 200_000;

/** Shows what lies over the page as soon as it may, and closes it when it is out of date. */
@Injectable({ providedIn: 'root' })
export class OverlayPresenterService {
  private readonly appState = inject(AppStateService);

  /** Gives why the overlay was dropped, if it was: what is out of date before there is room for it never shows. */
  async present(
    overlay: Overlay,
    { closesOnJobOffer, aboutOffer = 0, isUrgent, until = NEVER }: OverlayOptions,
    prepare?: () => void,
  ): Promise<{ readonly role?: string } | null> {
    const { currentOffer, newWork } = this.appState;
    const work = closesOnJobOffer && !isUrgent && !aboutOffer ? newWork : NEVER;
    const otherOffer = aboutOffer ? currentOffer.pipe(filter((id) => id !== aboutOffer)) : NEVER;
    const ends = merge(
      work.pipe(map(() => ({ role: 'job-offer' }))),
      merge(otherOffer, until).pipe(map(() => ({ role: undefined }))),
    );
    const room = currentOffer.pipe(
      filter((id) => isUrgent || id === aboutOffer),
      map(() => null),
    );

    const dropped = await firstValue(merge(ends, room));
    if (dropped) {
      overlay.remove();
      return dropped;
    }
    if (isUrgent) {
      overlay.style.zIndex = String(aboveMessages);
    }
    prepare?.();
    // Not until it has moved in: behind another app nothing moves.
    void overlay.present();
    ends
      .pipe(take(1), takeUntil(overlay.onDidDismiss()))
      .subscribe(({ role }) => void overlay.dismiss(undefined, role));
    return null;
  }
}
