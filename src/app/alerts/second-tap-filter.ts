import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, Observable } from 'rxjs';

/** From one tap to the next of a driver who is in doubt, in milliseconds. */
const doubt = 400;
/** How far apart the two may be, in pixels: not as far as two buttons. */
const spot = 48;
/** While it is greyed, it takes the tap itself, not the button inside. */
const greyed = 'tolvex-button';
/** What takes taps. Ionic's controls have one of these inside; of the list of messages, the background is one. */
const controls = `a, button, input, label, select, textarea, ion-backdrop, app-chat-messages-modal, ${greyed}`;

/** One or more on the same spot, none of them long after the one before. */
interface Taps {
  readonly x: number;
  readonly y: number;
  /** Of the last one, even if it met nothing: a page may just be opening. */
  time: number;
  /** What they have met first. */
  control?: Element;
}

/**
 * Who is in doubt taps twice. By the second tap, the first may have closed a dialog or opened a page: the second would
 * land on a button that the driver has not seen yet, and end the job. So on the same spot it does nothing, unless what
 * the first has met is still there, or the second calls for help.
 */
@Injectable({ providedIn: 'root' })
export class SecondTapFilter {
  private readonly document = inject(DOCUMENT);
  private readonly destroyRef = inject(DestroyRef);
  private taps?: Taps;

  onReady(): void {
    // Its time is that of the finger. A busy phone gets to the clicks of several taps only after that of the last.
    this.on('pointerdown').subscribe((event) => {
      const { taps } = this;
      const { timeStamp: time, clientX: x, clientY: y } = event;
      if (taps && isOnSpot(taps, event) && time - taps.time < doubt) {
        taps.time = time;
      } else {
        this.taps = { x, y, time };
      }
    });
    this.on('click').subscribe((event) => {
      const { taps } = this;
      // Not where the finger came down: the dialog may have gone since.
      const control = event
        .composedPath()
        .find((target): target is Element => target instanceof Element && target.matches(controls));
      // Keys and code click without a finger.
      if (!taps || !control || event.detail === 0 || !isOnSpot(taps, event)) {
        return;
      }
      if (!taps.control) {
        taps.control = control.matches(greyed) ? undefined : control;
      } else if (
        control !== taps.control &&
        !control.matches('[data-call-for-help]') &&
        !this.isThere(taps.control, taps)
      ) {
        event.preventDefault();
        event.stopImmediatePropagation();
      }
    });
  }

  /** Then the driver means what lies beside it, such as the next of a list. */
  private isThere(control: Element, { x, y }: Taps): boolean {
    const root = control.getRootNode();
    return (root instanceof ShadowRoot ? root.host : control).contains(this.document.elementFromPoint(x, y));
  }

  /** Before anybody else hears of it. */
  private on(event: 'pointerdown' | 'click'): Observable<PointerEvent> {
    return fromEvent<PointerEvent>(this.document, event, { capture: true }).pipe(
      takeUntilDestroyed(this.destroyRef),
    );
  }
}

function isOnSpot({ x, y }: Taps, { clientX, clientY }: PointerEvent): boolean {
  return Math.hypot(clientX - x, clientY - y) < spot;
}
