import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, Observable } from 'rxjs';

import { presented } from './release-page';

/** From the end of a tap to the next one of a driver who is in doubt, in milliseconds. */
const doubt = 320;
/** No phone is busy for longer, in milliseconds. */
const longestDelay = 3000;
/** How far apart the two may be, in pixels: not as far as two buttons. */
const spot = 48;
/** What takes taps. Ionic's controls have one of these inside; of the list of messages, the background is one. */
const controls =
  'a, button, input, label, select, textarea, ion-backdrop, app-chat-messages-modal, tolvex-button';

/** Where the next taps are for what the driver has seen there. */
interface Place extends Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'> {
  /** Not known before a tap has met it. Its page may go, and must not stay in memory for this. */
  seen?: WeakRef<Element>;
  /** Of the last tap there, whatever that met, or of when a dialog with `seen` has closed. */
  time: number;
}

/**
 * Who is in doubt taps twice. By the second tap, the first may have closed a dialog or opened a page: the second would
 * land on a button that the driver has not seen yet, and end the job. Or a dialog closes by itself, with the finger on its
 * way to one of its buttons. So for a moment, taps there are for what has been there, and do nothing once that has gone,
 * unless they call for help.
 */
@Injectable({ providedIn: 'root' })
export class SecondTapFilter {
  private readonly document = inject(DOCUMENT);
  private readonly destroyRef = inject(DestroyRef);
  private places: Place[] = [];

  onReady(): void {
    this.on<PointerEvent>('pointerdown').subscribe((event) => {
      const { clientX: x, clientY: y } = event;
      const time = timeOf(event);
      this.places = this.places.filter((place) => time - place.time < doubt);
      const place = this.placeOf(event);
      if (place) {
        place.time = time;
      } else {
        this.places.push({ left: x - spot, right: x + spot, top: y - spot, bottom: y + spot, time });
      }
    });
    this.on<PointerEvent>('click').subscribe((event) => {
      const place = this.placeOf(event);
      // Keys and code click without a finger.
      if (!place || event.detail === 0) {
        return;
      }
      // However slow the thumb or the phone: what the tap uncovers comes later still.
      place.time = performance.now();
      const control = controlOf(event);
      if (control && !this.isFor(control, place)) {
        event.preventDefault();
        event.stopImmediatePropagation();
      }
    });
    // Of Ionic's dialogs and those of `TopLayerService`.
    this.on('willDismiss').subscribe(({ target }) => this.onClosing(target as Element));
  }

  private isFor(control: Element, place: Place): boolean {
    place.seen ??= new WeakRef(control);
    const seen = place.seen.deref();
    const { left, right, top, bottom } = place;
    if (
      // A label passes on its tap, which may have come down just beside it.
      seen?.contains(control) ||
      control.matches('[data-call-for-help]') ||
      // While that is there, the driver has seen what lies beside it, too, such as the next of a list.
      seen?.contains(this.document.elementFromPoint((left + right) / 2, (top + bottom) / 2))
    ) {
      return true;
    }
    if (control.matches('[data-confirm-help]')) {
      // Who goes on tapping there means it.
      place.seen = new WeakRef(control);
    }
    return false;
  }

  private onClosing(dialog: Element): void {
    const time = performance.now();
    const tapped = this.places.findLast(
      ({ seen, time: tappedAt }) => time - tappedAt < doubt && dialog.contains(seen?.deref() ?? null),
    );
    if (tapped) {
      tapped.time = time;
    } else if (this.isOnTop(dialog)) {
      for (const button of dialog.querySelectorAll('button, ion-button')) {
        const { left, right, top, bottom } = button.getBoundingClientRect();
        this.places.push({ left, right, top, bottom, seen: new WeakRef(button), time });
      }
    }
  }

  /** Nobody taps on what lies under another dialog, or on the one that opens unseen to be faster the next time. */
  private isOnTop(dialog: Element): boolean {
    const { visibility, zIndex } = getComputedStyle(dialog);
    const dialogs = this.document.querySelectorAll(`${presented}, app-top-dialog`);
    const isUnder = [...dialogs].some((other) => Number(getComputedStyle(other).zIndex) > Number(zIndex));
    return visibility !== 'hidden' && !isUnder;
  }

  /** The newest, where several overlap. */
  private placeOf({ clientX: x, clientY: y }: MouseEvent): Place | undefined {
    return this.places.findLast(
      ({ left, right, top, bottom }) => x > left && x < right && y > top && y < bottom,
    );
  }

  /** Before anybody else hears of it. */
  private on<E extends Event>(event: string): Observable<E> {
    return fromEvent<E>(this.document, event, { capture: true }).pipe(takeUntilDestroyed(this.destroyRef));
  }
}

/** When the finger came down. A busy phone gets to the clicks of several taps only after that of the last. */
function timeOf({ timeStamp }: PointerEvent): number {
  const now = performance.now();
  // Should the taps of some phone have a clock of their own, each would seem to follow close on the last one.
  return Math.abs(now - timeStamp) < longestDelay ? timeStamp : now;
}

/** What takes the tap, as the document knows it. Not where the finger came down: a dialog may have gone since. */
function controlOf(event: MouseEvent): Element | undefined {
  const control = event
    .composedPath()
    .find((target): target is Element => target instanceof Element && target.matches(controls));
  const root = control?.getRootNode();
  return root instanceof ShadowRoot ? root.host : control;
}
